/*
 * Answers a level's questions about boosters from the player's stock and the booster settings, and
 * sells boosters for hard currency. Boosters chosen before a level and those used during it have
 * different types, so the shared steps are templates: MakeLot() describes an offer, Buy() pays for
 * it and Load() fetches a picture. A booster may be missing from the settings, so the result of a
 * lookup is checked before it is used.
 */
#include "meta/match3/LevelBoosters.h"

#include "app/economy/Currencies.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "meta/match3/Match3Progress.h"
#include "ui/widgets/TimeStringBuilder.h"

namespace Dodi {

namespace {

/// Loads a picture of a booster. Returns null if the booster or its picture doesn't exist.
template <class Booster>
LevelBoosters::Icon Load(const BoosterSettings<Booster>* booster, std::string BoosterSettings<Booster>::*field) {
    const std::string address = booster ? booster->*field : "";
    return address.empty() ? nullptr : Engine::App().content.Load<Engine::Sprite>(address);
}

} // namespace

template <class Booster>
auto LevelBoosters::MakeLot(Booster type, bool isForSale) const -> LotInfo<Booster> {
    const auto* offer = boosters.Settings.Find(type);
    // A booster without settings gives a lot with size and price 0, and its texts keep their
    // defaults.
    if (!offer) return {type, isForSale, 0, 0};
    return {type, isForSale, offer->PackSize, offer->Price, offer->NameTerm, offer->DescriptionTerm};
}

template <class Booster>
bool LevelBoosters::Buy(Booster type) {
    const auto* offer = boosters.Settings.Find(type);
    // The order matters: a missing offer stops the check before its price is read, and boosters
    // are added only after the payment went through. False covers both failures, so the caller
    // can't tell them apart.
    if (!offer || !currencies.TrySpendHardCurrency(offer->Price, "")) return false;
    // Only the matching branch is compiled for each booster type, since the two kinds are added by
    // different methods. The price is paid once for a whole pack: with a PackSize of 3, one
    // purchase adds 3 boosters.
    if constexpr (std::is_same_v<Booster, StartBoosterType>) {
        boosters.LastSelectedBoosterType = type;
        boosters.AddStartBoostersCount(type, offer->PackSize, ExpenseType::Paid, "BuyBoostersWindow");
    } else {
        boosters.AddInGameBooster(type, offer->PackSize, ExpenseType::Paid, "");
    }
    return true;
}

// --- boosters chosen before a level

int LevelBoosters::GetStateBoostersNumber(StartBoosterType type) const { return boosters.GetStartBoostersCount(type); }

auto LevelBoosters::GetStartBoosterLotInfo(StartBoosterType type) const -> LotInfo<StartBoosterType> {
    return MakeLot(type, !boosters.IsLocked(type));
}

Puzzle::Match3::StartBoosterStatus LevelBoosters::GetStartBoosterStatus(StartBoosterType type) const {
    const auto* settings = boosters.Settings.Find(type);
    // A locked booster reports just the level that unlocks it. An unlocked one has 0 there and
    // tells whether it is endless now and for how long.
    if (boosters.IsLocked(type)) return {.UnlockLevel = settings ? settings->LevelAllowedFrom : 0};
    return {0, boosters.IsStartBoosterInfinity(type), GetTimeString(boosters.InfinityTimeLeft(type))};
}

bool LevelBoosters::BuyStartBooster(StartBoosterType type) { return Buy(type); }

// The flag is ignored, so enabled and disabled boosters share one picture.
auto LevelBoosters::GetStartBoosterIcon(StartBoosterType type, bool) const -> Icon {
    return Load(boosters.Settings.Find(type), &BoosterSettings<StartBoosterType>::Icon);
}

bool LevelBoosters::IsStartBoosterSelected(StartBoosterType type) const { return boosters.IsSelected(type); }
void LevelBoosters::SelectStartBooster(StartBoosterType type, bool isSelected) {
    boosters.SelectStartBooster(type, isSelected);
}

// --- boosters used during a level

int LevelBoosters::GetInGameBoosterNumber(InGameBoosterType type) const { return boosters.GetInGameBoosterCount(type); }

auto LevelBoosters::GetInGameBoosterLotInfo(InGameBoosterType type) const -> LotInfo<InGameBoosterType> {
    // The found pointer turns into the flag: a booster is for sale if it has settings, whatever
    // the player's level. Whether it can be used yet is answered by IsInGameBoosterAvailable().
    return MakeLot(type, boosters.Settings.Find(type));
}

bool LevelBoosters::BuyInGameBooster(InGameBoosterType type) { return Buy(type); }

/// Returns true from the level after `LevelAllowedFrom` on, since the player learns of the booster at home after that
/// level.
bool LevelBoosters::IsInGameBoosterAvailable(InGameBoosterType type) const {
    const auto* settings = boosters.Settings.Find(type);
    // With a LevelAllowedFrom of 10 the booster is still unavailable on level 10 and available on
    // level 11. Without settings it stays unavailable.
    return settings && progress.GetMainBranchLevelNumber() > settings->LevelAllowedFrom;
}

auto LevelBoosters::GetInGameBoosterIcon(InGameBoosterType type, bool) const -> Icon {
    return Load(boosters.Settings.Find(type), &BoosterSettings<InGameBoosterType>::Icon);
}

auto LevelBoosters::GetInGameBoosterShadow(InGameBoosterType type) const -> Icon {
    return Load(boosters.Settings.Find(type), &BoosterSettings<InGameBoosterType>::Shadow);
}

auto LevelBoosters::GetInGameBonusSprite(Puzzle::Match3::InGameBonusType type) const -> Icon {
    // The cast goes by number, so both enums have to keep equal values for the same booster. If
    // only one of them changes, the wrong picture is looked up.
    return GetStartBoosterIcon(static_cast<StartBoosterType>(type), true);
}

} // namespace Dodi
