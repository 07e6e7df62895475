#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"

#include <vector>

namespace Engine {

/// Tells components what the pointers do to them. It stands on an object named "EventSystem"; without a live one
/// nobody is told, while the state of Input goes on.
class EventDispatcher final : public Component {
public:
    /// Everything that takes touches at a point of the screen, topmost first: canvases, then 2D colliders.
    std::vector<Hit> HitsAt(Base::Vector2 screenPoint) const;
    /// The topmost alone; its object is none where there is nothing.
    Hit HitAt(Base::Vector2 screenPoint) const;

    // --- called by Input

    void PointerMoved(int pointer, Base::Vector2 position);
    void PointerPressed(int pointer, int button, Base::Vector2 position);
    void PointerReleased(int pointer, Base::Vector2 position);
    /// Ends press and drag without a click or a drop.
    void PointerCancelled(int pointer);

protected:
    void Enabled() override;
    void Disabled() override;

private:
    struct Pointer {
        PointerEvent event;
        bool isHeld = false;
        Ref<SceneObject> clicked; // who gets the click if it comes to one
        Base::Vector3 pressedSize; // of what was hit
        std::vector<Ref<SceneObject>> entered;
    };

    Pointer& Get(int pointer);
    void MoveTo(Pointer& pointer, Base::Vector2 position);
    void Hover(Pointer& pointer, SceneObject* over);
    void Drag(Pointer& pointer);
    void Release(Pointer& pointer, bool cancelled);
    /// Whether the pointer is still over who gets the click.
    bool IsOverClicked(const Pointer& pointer) const;

    std::vector<std::unique_ptr<Pointer>> pointers;
};

} // namespace Engine
