/*
 * Maps the pictures of the panels to their keys in the configuration and picks a set of them by
 * difficulty.
 */
#include "match3/screen/windows/UIConfig.h"

#include "engine/drawing/Material.h"
#include "engine/drawing/Sprite.h"

namespace Puzzle::Match3 {

void UISkin::Describe(Base::Fields& f) {
    f("topPanelBackground", TopPanelBackground)("characterFrame", CharacterFrame)(
        "circleButtonBackground", CircleButtonBackground)("settingsIcon", SettingsIcon)("titleTextMaterial",
                                                                                        TitleTextMaterial);
}

// Returns a reference into this config, which must outlive its use.
const UISkin& UIConfig::GetSkin(int difficulty) const {
    switch (difficulty) {
    case 1: return HardSkin;
    case 2: return SuperHardSkin;
    case 3: return EndContentSkin;
    // Takes 0 and also unknown values, so a difficulty of 7 still gets a valid skin.
    default: return CommonSkin;
    }
}

void UIConfig::Describe(Base::Fields& f) {
    f("commonSkin", CommonSkin)("hardSkin", HardSkin)("superHardSkin", SuperHardSkin)("endContentSkin", EndContentSkin);
}

} // namespace Puzzle::Match3
