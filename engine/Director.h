#pragma once
#include "engine/Node.h"
#include "engine/Renderer.h"

/// Runs one scene at a time. A scene is a node as large as the window.
class Director {
public:
    Director();

    /// The running scene: the new one from the moment that a replacement is asked for.
    Node& scene() { return mNext ? *mNext : *mScene; }

    /// Puts another scene in place of the running one at the end of this step: at once, or fading over so
    /// many seconds, in which the new scene already runs and the old one is only drawn. Build the scene
    /// first: it enters before the old one exits.
    void replace(const Ref<Node>& scene, double fadeSeconds = 0);
    /// No touches are taken while a fade lasts.
    bool fading() const { return bool(mOld); }

    /// What shows around every scene in a window of another shape; without it that is black.
    void setSurround(Renderer::Surround draw) { mSurround = std::move(draw); }

    /// Stops all actions, timers, armatures and timelines. Drawing, touches, keys, requests, loads, sound and
    /// changes of scene go on.
    void pause() { mPaused = true; }
    void resume() { mPaused = false; }
    bool paused() const { return mPaused; }

    /// How many steps of game time pass in one of real time; steps never grow longer.
    void setTimeScale(double scale) { mTimeScale = scale; }
    double timeScale() const { return mTimeScale; }

private:
    friend class Engine;
    void changeScene();
    void draw(Renderer& renderer);

    Ref<Node> mScene, mNext, mOld;
    bool mIsOldKept = false;                     ///< by the renderer
    bool mIsVeiled = false;                      ///< nothing of the new scene has been seen yet
    int mNextFade = 0, mFade = 0, mFadeLeft = 0; ///< in steps
    Renderer::Surround mSurround;
    bool mPaused = false;
    double mTimeScale = 1;
};

/// An empty scene or full-screen layer: a node as large as the window.
Ref<Node> makeLayer();
