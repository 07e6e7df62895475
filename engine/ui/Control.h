#pragma once

#include "engine/input/PointerEvent.h"
#include "engine/ui/RectTransform.h"

#include <memory>

namespace Engine {

class Graphic;
class Material;
class Sprite;

/// Base of buttons and everything else that the player can use. Shows by its graphic whether it is disabled, hovered or
/// pressed.
class Control : public Component,
                public PointerEnterHandler,
                public PointerExitHandler,
                public PointerDownHandler,
                public PointerUpHandler {
public:
    using Needs = Components<RectTransform>;

    enum class State : std::uint8_t { Normal, Hovered, Pressed, Disabled };

    /// How the graphic looks in one state: its colour is multiplied by this one, and `sprite`, unless null, replaces
    /// its sprite. `captionMaterial`, unless null, replaces the material of the caption.
    struct Look {
        Base::Color color;
        std::shared_ptr<Sprite> sprite;
        std::shared_ptr<Material> captionMaterial = nullptr;
        void Describe(Base::Fields& f);
    };

    bool IsInteractable() const { return isInteractable; }
    void SetInteractable(bool value);
    /// True if the control is interactable and live, and no CanvasGroup disables it.
    bool CanBeUsed() const;
    /// Whether the control looks disabled although it can be used, for example if it tells the player why it is locked.
    void SetLooksDisabled(bool value);

    State GetState() const;
    /// The graphic that shows the state: the one on the control's own object, unless another was set.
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
    bool isInteractable = true, isHovered = false, isPressed = false, looksDisabled = false;
    Ref<Graphic> target;
    Ref<Graphic> caption; // gets `captionMaterial`; in templates the control's own graphic, unless they name another
    /// Index: State.
    Look looks[4] = {{}, {}, {{0.8f, 0.8f, 0.8f, 1}, {}}, {{0.8f, 0.8f, 0.8f, 0.5f}, {}}};
};

} // namespace Engine
