#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/ui/RectTransform.h"

#include <memory>

namespace Engine {

class Graphic;
class Sprite;

/// What the player can use: it shows by its look whether it can be used and is being pressed.
class Control : public Component,
                public PointerEnterHandler,
                public PointerExitHandler,
                public PointerDownHandler,
                public PointerUpHandler {
public:
    using Needs = Components<RectTransform>;

    enum class State : std::uint8_t { Normal, Hovered, Pressed, Disabled };

    /// How the graphic looks in one state: its colour is multiplied, and another sprite may stand in.
    struct Look {
        Base::Color color;
        std::shared_ptr<Sprite> sprite;
        void Describe(Base::Fields& f);
    };

    bool IsInteractable() const { return isInteractable; }
    void SetInteractable(bool value);
    /// Interactable and live, and the groups above allow it.
    bool CanBeUsed() const;

    State GetState() const;
    /// The graphic that shows the state; that of the object itself unless it was set.
    Graphic* Target() const;
    void SetTarget(Graphic* value);
    const Look& LookIn(State state) const { return looks[static_cast<int>(state)]; }
    void SetLook(State state, Look look);
    void RefreshLook();

    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;

    void Describe(Base::Fields& f) override;
    void FieldsChanged() override { RefreshLook(); }

protected:
    void Enabled() override { RefreshLook(); }
    void Disabled() override;

private:
    bool isInteractable = true, isHovered = false, isPressed = false;
    Ref<Graphic> target;
    Look looks[4] = {{}, {}, {{0.8f, 0.8f, 0.8f, 1}, {}}, {{0.8f, 0.8f, 0.8f, 0.5f}, {}}};
};

} // namespace Engine
