#pragma once

#include "engine/scene/Component.h"

namespace Engine {
class Button;
class Image;
} // namespace Engine

namespace Puzzle::Match3 {

struct UISkin;

/// The button that opens the settings.
class SettingsItemView final : public Engine::Component {
public:
    void Init(const UISkin& skin, std::function<void()> onClick);

    bool IsInteractable() const;
    void SetInteractable(bool value);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::Image> background, icon;
    Engine::Ref<Engine::Button> button;
    std::function<void()> clicked;
};

} // namespace Puzzle::Match3
