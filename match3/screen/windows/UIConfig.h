#pragma once

#include "engine/content/Config.h"

#include <memory>

namespace Engine {
class Material;
class Sprite;
} // namespace Engine

namespace Puzzle::Match3 {

/// Pictures of the panels around the board.
struct UISkin {
    std::shared_ptr<Engine::Sprite> TopPanelBackground, CharacterFrame, CircleButtonBackground, SettingsIcon;
    std::shared_ptr<Engine::Material> TitleTextMaterial;

    void Describe(Base::Fields& f);
};

/// Pictures of the panels for each difficulty.
class UIConfig final : public Engine::Config {
public:
    UISkin CommonSkin, HardSkin, SuperHardSkin, EndContentSkin;

    const UISkin& GetSkin(int difficulty) const;

    void Describe(Base::Fields& f) override;
};

} // namespace Puzzle::Match3
