#pragma once

#include "base/EnumNames.h"
#include "base/Signal.h"
#include "engine/drawing/Sprite.h"
#include "engine/input/PointerEvent.h"
#include "engine/ui/Image.h"
#include "minigames/framework/ui/UIAnimator.h"

namespace QuonMinigames {

/// A mark in the corner of a button, such as a red point.
class BadgeIcon final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Image>;

    enum class TypeOfWidget : std::uint8_t { Off = 0, Custom = 1, New = 2, RedPoint = 3, Plus = 10 };
    friend ENUM_NAMES(TypeOfWidget, Off, Custom, New, RedPoint, Plus);

    /// Only `Custom` takes the given picture; the others have their own.
    void Set(TypeOfWidget widgetType, std::shared_ptr<Engine::Sprite> sprite = nullptr);
    void Set(std::shared_ptr<Engine::Sprite> sprite) { Set(TypeOfWidget::Custom, std::move(sprite)); }

    void Describe(Base::Fields& f) override { FIELDS(f, variants); }

private:
    struct Icons {
        TypeOfWidget widgetType = TypeOfWidget::New;
        std::shared_ptr<Engine::Sprite> sprite;
        void Describe(Base::Fields& f) { FIELDS(f, widgetType, sprite); }
    };
    std::vector<Icons> variants;
};

/// Animates a button when it is pressed and released, with "Press" and "Unpress" of its animation set. Belongs on the
/// button's object.
class CommonButton final : public UIAnimator, public Engine::PointerDownHandler, public Engine::PointerUpHandler {
public:
    /// Raised when the finger touches the button, and when it is lifted.
    Base::Signal<> OnPress, OnRelease;
    bool IsPressed() const { return isPressed; }
    /// Releases the button while the finger is still on it.
    void UnpressForced();
    void SetBadge(BadgeIcon::TypeOfWidget widgetType);
    void SetBadge(std::shared_ptr<Engine::Sprite> sprite);

    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent&) override { UnpressForced(); }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override {
        UIAnimator::Created();
        SetBadge(BadgeIcon::TypeOfWidget::Off);
    }
    void Enabled() override;

private:
    Engine::Ref<BadgeIcon> badge; // can be null
    bool isPressed = false;
};

} // namespace QuonMinigames
