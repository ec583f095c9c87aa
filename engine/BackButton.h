#pragma once
#include "engine/Button.h"

/// A button that leads back, which a key may do as well.
class BackButton : public Button {
public:
    using Button::Button;
};
