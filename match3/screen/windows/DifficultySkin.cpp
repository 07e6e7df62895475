#include "match3/screen/windows/DifficultySkin.h"

#include "engine/drawing/Sprite.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "match3/rules/objectives/LevelType.h"

#include <algorithm>
#include <tuple>

namespace Puzzle::Match3 {

void DifficultySkin::Describe(Base::Fields& f) { f("sprites", sprites)("shownFor", shownFor); }

void DifficultySkin::Apply(const Engine::SceneObject& window, DifficultyType difficulty) {
    for (const auto* skin : window.GetAllBelow<DifficultySkin>(Engine::Inactive::Too)) {
        const auto& [sprites, shownFor] = std::tie(skin->sprites, skin->shownFor);
        const auto own = static_cast<std::size_t>(difficulty);
        if (!sprites.empty()) skin->Object().Get<Engine::Image>()->SetSprite(sprites[own < sprites.size() ? own : 0]);
        if (!shownFor.empty()) skin->Object().SetActive(std::ranges::find(shownFor, difficulty) != shownFor.end());
    }
}

} // namespace Puzzle::Match3
