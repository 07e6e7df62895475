#pragma once

#include "engine/scene/Component.h"

namespace Engine {
class Button;
class Image;
} // namespace Engine

namespace Puzzle::Match3 {

struct UISkin;

/// The button that opens the settings, and another one that closes them.
class SettingsItemView final : public Engine::Component {
public:
    void Init(const UISkin& skin, std::function<void()> onClick);
    /// Comes to lie exactly over another one, and looks as that does.
    void Cover(const SettingsItemView& other);

    bool IsInteractable() const;
    void SetInteractable(bool value);
    /// Looks the same when it does not, and is silent.
    void AcceptTouches(bool value);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::Image> background, icon;
    Engine::Ref<Engine::Button> button;
    std::function<void()> clicked;
};

} // namespace Puzzle::Match3
