#pragma once

#include "engine/scene/Component.h"

namespace Engine {
class Button;
class Image;
} // namespace Engine

namespace Puzzle::Match3 {

struct UISkin;

/// Button that opens the settings, or a second one that closes them.
class SettingsItemView final : public Engine::Component {
public:
    void Init(const UISkin& skin, std::function<void()> onClick);
    /// Moves this button exactly over another one, with the same pictures.
    void Cover(const SettingsItemView& other);

    bool IsInteractable() const;
    void SetInteractable(bool value);
    /// False: the button ignores touches. Unlike SetInteractable(), this does not change its look.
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
