#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"

#include <optional>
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

    /// See Input::IsTooQuickFor().
    bool IsTooQuickFor(double appearedAt) const {
        return tapsBeganAt <= appearedAt && appearedAt <= pressedAt && pressedAt < appearedAt + LookingSeconds;
    }

    /// For code that hides something as soon as a finger touches it: call this first. Then the next quick tap does not
    /// hit what was below, as after a click.
    static void CountPressAsClick();

    /// Ends all presses without a click. The pointers can still be dragged. For code that follows the finger itself.
    void CancelPresses();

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
        Ref<SceneObject> clickTarget; // gets the click if the pointer is released over it
        Base::Vector3 pressedScale;   // of the object that was hit, at that moment
        std::vector<Ref<SceneObject>> entered;
    };

    Pointer& GetOrAdd(int pointer);
    void MoveTo(Pointer& pointer, Base::Vector2 position);
    void Hover(Pointer& pointer, SceneObject* over);
    /// Carries on a press or a drag after the pointer has moved.
    void Drag(Pointer& pointer);
    /// Ends the press without a click. The pointer can still be dragged.
    static void CancelPress(Pointer& pointer);
    void Release(Pointer& pointer, bool isCancelled);
    /// True if the pointer is still over the object that gets the click.
    bool IsOverClickTarget(const Pointer& pointer) const;
    /// Updates what the player has seen. Returns true if the press is a stray tap: it only continues a quick series of
    /// taps, but would hit something new. People often tap several times, also while the game is busy.
    bool NotePress(const PointerEvent& press);
    /// True if the hit object has appeared since the player last looked. After a click, all objects except the clicked
    /// one are new, even if they were only covered before. But while the clicked object is still in its place, a tap
    /// beside it is meant for its neighbour, which is not new.
    bool IsNew(const Hit& hit) const;
    /// `clicked` is null if nothing there takes clicks.
    void NoteClick(const SceneObject* clicked, Base::Vector2 position);

    static constexpr double LookingSeconds = 1; // a player who still taps after this time has seen what is there

    struct Click {
        std::string object; // its name, after those of all objects above it
        Base::Vector2 position;
        bool isPaid = false; // see PaidButton
    };

    std::vector<std::unique_ptr<Pointer>> pointers;
    // Times by Clock::SteadyNow(). Quick taps at about the same place are a series. If one of them pays for something,
    // they belong together even if they are slower.
    double pressedAt = -1, releasedAt = -1, tapsBeganAt = -1; // releasedAt is -1 after a drag
    Base::Vector2 releasePosition;
    /// Ids of all objects that took clicks when the player last looked, sorted. The player looks before a series of
    /// taps, and again when it has gone on for a while after a change.
    std::vector<std::int32_t> seenIds;
    std::optional<Click> lastClick; // since the player last looked
    /// Until this time, quick taps on new objects are ignored. None while the taps hit nothing new.
    std::optional<double> strayUntil;
};

} // namespace Engine
