#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"

#include <string>
#include <vector>

namespace Engine {

/// Sends the events of mouse and fingers to components; see PointerEvent.h. The scene has one of these; without a live
/// one no component gets events, but the state of Input is still updated.
class EventDispatcher final : public Component {
public:
    /// Returns everything that takes touches at a point of the screen, topmost first: canvases, then 2D colliders.
    std::vector<Hit> HitsAt(Base::Vector2 screenPoint) const;
    /// Returns only the first of HitsAt(), the topmost one. Its `object` is null if there is nothing.
    Hit HitAt(Base::Vector2 screenPoint) const;

    /// Takes the press from all pressed objects, so that they get no click. For code that follows the finger itself.
    void TakePresses();

    // --- called by Input

    void PointerMoved(int pointer, Base::Vector2 position);
    void PointerPressed(int pointer, int button, Base::Vector2 position);
    void PointerReleased(int pointer, Base::Vector2 position);
    /// Ends a press or a drag without a click or a drop.
    void PointerCancelled(int pointer);

protected:
    void Enabled() override;
    void Disabled() override;

private:
    struct Pointer {
        PointerEvent event;
        bool isHeld = false;
        Ref<SceneObject> clicked;   // gets the click if the pointer is released over it
        Base::Vector3 pressedScale; // of the object that was hit, at that moment
        std::vector<Ref<SceneObject>> entered;
    };

    Pointer& Get(int pointer);
    void MoveTo(Pointer& pointer, Base::Vector2 position);
    void Hover(Pointer& pointer, SceneObject* over);
    void Drag(Pointer& pointer);
    void Release(Pointer& pointer, bool cancelled);
    /// True if the pointer is still over the object that gets the click.
    bool IsOverClicked(const Pointer& pointer) const;
    /// True for a press right after a click at about the same place, if something else is there now. People often tap
    /// twice, and the second tap must not hit what the first one has opened or uncovered. While the clicked object is
    /// still in its place, a quick tap beside it is meant for its neighbour.
    bool IsSecondTap(const Pointer& pressed) const;

    struct Click {
        std::string object; // its name, after those of all objects above it
        Base::Vector2 position;
        double time = -1; // by Clock::SteadyNow()
    };

    std::vector<std::unique_ptr<Pointer>> pointers;
    Click lastClick;
};

} // namespace Engine
