/*
 * Adapts parts of a window to the level by difficulty and by whether it is a bank level. The
 * static Apply() finds the skins in the window, and each one then changes its own object. Settings
 * that were left empty keep their part as it is.
 */
#include "match3/screen/windows/DifficultySkin.h"

#include "base/Find.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/PartOf.h"
#include "engine/text/TermText.h"
#include "engine/ui/Image.h"
#include "match3/rules/objectives/LevelType.h"

namespace Puzzle::Match3 {

using Engine::PartOf;

void DifficultySkin::Describe(Base::Fields& f) {
    FIELDS(f, sprites, materials, colors, terms, shownFor, ofBank, materialOfBank, onlyInBanks);
}

void DifficultySkin::Apply(const Engine::SceneObject& window, DifficultyType difficulty, bool isBank) {
    // Inactive parts are included, because a part that a skin hid earlier must be found again to
    // be shown.
    for (const auto* skin : window.GetAllBelow<DifficultySkin>(Engine::Inactive::Too))
        skin->Apply(static_cast<std::size_t>(difficulty), isBank);
}

void DifficultySkin::Apply(std::size_t difficulty, bool isBank) const {
    const auto applyVariant = [difficulty](const auto& variants, const auto& apply) {
        // With two variants, difficulty 1 takes the second and difficulty 3 falls back to the
        // first. An empty list skips the call, so a bank sprite or material has no effect without
        // at least one regular entry.
        if (!variants.empty()) apply(variants[difficulty < variants.size() ? difficulty : 0]);
    };
    Engine::SceneObject& part = Object();
    applyVariant(sprites,
                 [&](auto& sprite) { PartOf<Engine::Image>(part).SetSprite(isBank && ofBank ? ofBank : sprite); });
    applyVariant(materials, [&](auto& material) {
        PartOf<Engine::Graphic>(part).SetMaterial(isBank && materialOfBank ? materialOfBank : material);
    });
    applyVariant(colors, [&](auto& color) { PartOf<Engine::Graphic>(part).SetColor(color); });
    applyVariant(terms, [&](auto& term) { PartOf<Engine::TermText>(part).SetTerm(term); });
    if (shownFor.empty() && !onlyInBanks) return; // other code may show and hide the part
    const bool isForDifficulty = shownFor.empty() || Base::Contains(shownFor, static_cast<DifficultyType>(difficulty));
    const bool isForLevel = isBank || !onlyInBanks;
    part.SetActive(isForDifficulty && isForLevel);
}

} // namespace Puzzle::Match3
