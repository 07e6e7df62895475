#pragma once

#include "base/Signal.h"
#include "engine/scene/Ref.h"

#include <vector>

namespace Engine {

class Canvas;
class Collider2D;
class Control;
class RectTransform;
class SceneObject;
class Scenes;
class Screen;

/// Fits canvases to their cameras, and lays out the rectangles that have changed, once in each frame.
class Ui {
public:
    /// Raised when the player uses any button or toggle, before that reacts.
    Base::Signal<const Control&> Pressed;

    Ui(Scenes& scenes, Screen& screen);

    /// Lays out the object, and everything around it that has changed, at once: sizes, corners and scroll positions are
    /// right on return. During a layout, it is limited to the object and what is below it.
    static void LayOut(SceneObject& object);
    /// Lays out at once everything that has changed, instead of at the end of the frame.
    void LayOutAll();

    /// All canvases of live objects in the order of the scene, fitted to their cameras. Some may be disabled.
    const std::vector<Canvas*>& Canvases();
    /// All colliders of live objects in the order of the scene. Some may be disabled.
    const std::vector<Collider2D*>& Colliders();
    /// Fits this canvas in each frame from now on, while it is live.
    void KeepFitted(Canvas& canvas);

    /// Called once in each frame.
    void Run() { LayOutAll(); }

private:
    friend class RectTransform;

    /// Requests the layout of a rectangle without a parent rectangle, before the next frame is drawn.
    static void RequestLayout(RectTransform& top);
    void Run(RectTransform& top);
    void FitCanvases();

    Scenes& scenes;
    Base::Connection screenChanged;
    std::vector<Ref<RectTransform>> waiting;
    std::vector<Ref<Canvas>> fittedCanvases;
    std::vector<Canvas*> canvases;
    std::vector<Collider2D*> colliders;
    std::uint64_t canvasesVersion = 0, collidersVersion = 0; // Scenes::Version() when the list was made
    bool isLayingOut = false;
};

} // namespace Engine
