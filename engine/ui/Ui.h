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

/// Keeps the rectangles of all canvases in order: fits canvases to their cameras and lays out what has changed.
class Ui {
public:
    /// The player has used any button or toggle; before anything comes of it.
    Base::Signal<const Control&> Pressed;

    Ui(Scenes& scenes, Screen& screen);

    /// Lays out the object and whatever has changed around it, now: sizes, corners and scroll positions are right on
    /// return. Within a layout it is the object and what is below it.
    static void LayOut(SceneObject& object);
    /// The same for everything that waits for the end of the frame.
    void LayOutAll();

    /// The live canvases in the order of the scene, fitted to their cameras as they are now.
    const std::vector<Canvas*>& Canvases();
    /// The live ones, in the same order.
    const std::vector<Collider2D*>& Colliders();
    /// Fits this one before each picture from now on, for as long as it is live.
    void Follow(Canvas& canvas);

    /// The layout step of a frame.
    void Run() { LayOutAll(); }

private:
    friend class RectTransform;

    /// Lays out this rectangle, which has nothing above it, before the next picture.
    static void Await(RectTransform& top);
    void Run(RectTransform& top);
    void FitCanvases();

    Scenes& scenes;
    Base::Connection screenChanged;
    std::vector<Ref<RectTransform>> waiting;
    std::vector<Ref<Canvas>> followed;
    std::vector<Canvas*> canvases;
    std::vector<Collider2D*> colliders;
    std::uint64_t canvasesFoundAt = 0, collidersFoundAt = 0;
    bool isLayingOut = false;
};

} // namespace Engine
