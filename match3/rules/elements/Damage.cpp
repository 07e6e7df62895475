/*
 * Implements the id counter, log text and repeat check of hits. The counter lives in the game's
 * shared data, so games count separately.
 */
#include "match3/rules/elements/Damage.h"

#include "base/Find.h"
#include "base/Text.h"
#include "puzzle/game/Game.h"

namespace Puzzle::Match3 {

namespace {

struct DamageIds {
    std::int32_t Last = 0;
};

} // namespace

std::int32_t Damage::GenerateDamageId(Game& game) { return ++game.SharedDataRepository().Get<DamageIds>().Last; }

std::string Damage::ToString() const {
    // Combined types appear as their sum: Explosion with Match gives 6.
    return Base::Format(" Type={0} Value={1} CustomData='{2}'", static_cast<std::int64_t>(Type), Value,
                        CustomData ? CustomData->CustomTypeName() : "null");
}

// Compares addresses only, so cells and borders can share one list.
bool DamageOnceAoeDamageContext::IsNew(const void* place) const { return !Base::Contains(damaged, place); }

} // namespace Puzzle::Match3
