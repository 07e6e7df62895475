#include "match3/rules/elements/Damage.h"

#include "puzzle/game/Game.h"

#include <algorithm>

namespace Puzzle::Match3 {

namespace {

struct DamageIds {
    std::int32_t Last = 0;
};

} // namespace

std::int32_t Damage::GenerateDamageId(Game& game) { return ++game.SharedDataRepository().Get<DamageIds>().Last; }

bool DamageOnceAoeDamageContext::IsNew(const void* place) const {
    return std::ranges::find(damaged, place) == damaged.end();
}

} // namespace Puzzle::Match3
