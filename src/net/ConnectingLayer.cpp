#include "src/net/ConnectingLayer.h"

#include "engine/Engine.h"
#include "engine/Shapes.h"

Ref<Node> makeConnectingLayer() {
    auto layer = make<ColorLayer>(Color{0, 0, 0, 0});
    layer->setTouch({.covers = true});
    layer->run(sequence(delay(1), call([layer = layer.get()] {
                            engine().armatures.load("Wujian/Loding_Lollipop/Loding_Lollipop_Act.ExportJson");
                            auto lollipop = make<Armature>("Loding_Lollipop_Act");
                            lollipop->setPosition(layer->size().width / 2, layer->size().height / 2);
                            lollipop->play(0);
                            layer->add(lollipop);
                            layer->setOpacity(51);
                        })));
    return layer;
}
