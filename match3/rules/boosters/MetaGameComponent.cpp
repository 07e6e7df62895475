/*
 * Applies commands to the player's values on the board and defines how these commands are stored.
 * Execute looks up the component and hands it to Apply; on a board without one the command does
 * nothing. The counts go through SetBoosterCount, which stores first and then raises the signal.
 * Serialize serves both reading and writing, so the order of its fields is the format.
 */
#include "match3/rules/boosters/MetaGameComponent.h"

#include <stdexcept>

namespace Puzzle::Match3 {

int IMetaGameBoardComponent::GetBoosterCount(InGameBoosterType type) const {
    const auto found = boosters.find(type);
    return found == boosters.end() ? 0 : found->second;
}

void IMetaGameBoardComponent::SetBoosterCount(InGameBoosterType type, int count) {
    boosters[type] = count;
    BoosterCountChanged.Raise(type, count);
}

static void CheckVersion(const OrderedSerializer::IOrderedSerializer& s) {
    if (s.Version() > 1)
        throw std::invalid_argument("Unexpected serializer version: " + std::to_string(int(s.Version())));
}

void SetMetaGameDataCommand::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    using enum InGameBoosterType;
    CheckVersion(s);
    s.AddAny(Money, Energy, CurrentLevelReward);
    if (s.Version() == 0) {
        Boosters = {{Aoe, 0}, {Move, 0}, {Single, 0}, {Shuffle, 0}};
        return;
    }
    for (const InGameBoosterType type : AllInGameBoosters) {
        // A kind missing from the map is written as 0, so the stream needs neither keys nor a
        // length. The order of AllInGameBoosters is therefore part of the format.
        std::int32_t count = Boosters.contains(type) ? Boosters[type] : 0;
        s.Add(count);
        if (!s.IsWriter()) Boosters[type] = count;
    }
}

void SetMetaGameDataCommand::Apply(IMetaGameBoardComponent& metaGame) const {
    metaGame.Money = Money;
    metaGame.Energy = Energy;
    metaGame.CurrentLevelCompletionReward = CurrentLevelReward;
    for (auto& [type, count] : Boosters) metaGame.SetBoosterCount(type, count);
}

void UpdateInGameBoosterCountCommand::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CheckVersion(s);
    s.AddAny(Value, ChangeType, BoosterType);
}

void UpdateInGameBoosterCountCommand::Apply(IMetaGameBoardComponent& metaGame) const {
    // A kind never set counts from 0. With an old count of 3 and a Value of 2, Add stores 5 and
    // Remove stores 1.
    const int oldCount = metaGame.GetBoosterCount(BoosterType);
    switch (ChangeType) {
    case ValueChangeType::Set: return metaGame.SetBoosterCount(BoosterType, Value);
    case ValueChangeType::Add: return metaGame.SetBoosterCount(BoosterType, oldCount + Value);
    case ValueChangeType::Remove: return metaGame.SetBoosterCount(BoosterType, oldCount - Value);
    }
    throw std::out_of_range("There is no such change of a booster's count");
}

void IMetaGameCommand::Execute(Game& game) const {
    if (auto* metaGame = game.Board().GetComponent<IMetaGameBoardComponent>()) Apply(*metaGame);
}

} // namespace Puzzle::Match3
