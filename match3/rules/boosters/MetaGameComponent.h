/*
 * Keeps the values in one board component and defines two commands that change it, one for the
 * full set and one for a single booster count. Both derive from IMetaGameCommand, whose Execute
 * finds the component and passes it to the virtual Apply. Listeners learn of new booster counts by
 * a signal, while money, energy and the reward are plain fields that change silently.
 */
#pragma once

#include "match3/rules/boosters/BoosterTypes.h"
#include "puzzle/game/Features.h"

#include <map>

// What a level knows about the player's money, energy and boosters. It never asks for them: the screen sends them by
// commands, which are recorded, so that the level can be replayed.
namespace Puzzle::Match3 {

struct LevelCompletionReward {
    std::int32_t Money = 0, Energy = 0;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) { s.AddAny(Money, Energy); }
};

class MetaGameBoardComponentData : public BoardComponentData<MetaGameBoardComponentData> {
public:
    static constexpr std::string_view Name = "MetaGame", Guid = "339BCF96-F461-4AE9-8CF3-678F2713804E";
};

class IMetaGameBoardComponent : public BoardComponent<MetaGameBoardComponentData> {
public:
    // Raised with the new count after it is stored, so a listener that calls GetBoosterCount gets
    // the same number. Setting an equal count raises it too.
    mutable Base::Signal<InGameBoosterType, int> BoosterCountChanged;

    std::int32_t Money = 0, Energy = 0;
    LevelCompletionReward CurrentLevelCompletionReward;

    using BoardComponent::BoardComponent;

    int GetBoosterCount(InGameBoosterType type) const;
    void SetBoosterCount(InGameBoosterType type, int count);

private:
    // Written by SetBoosterCount alone, so that no change misses the signal. A kind without an
    // entry counts as 0.
    std::map<InGameBoosterType, int> boosters;
};

class MetaGameBoardComponentFeature
    : public BoardComponentFeature<MetaGameBoardComponentFeature, IMetaGameBoardComponent> {
public:
    static constexpr std::string_view Guid = "5AE4847C-5DA0-4293-B9E6-4D956387EAF4";
};

/// Base of the commands that change the IMetaGameBoardComponent.
class IMetaGameCommand : public ICommand {
public:
    static constexpr std::string_view FeatureName = "MetaGameCommand",
                                      FeatureGuid = "B385B1FA-7481-483F-8758-87BA0A35DCD6";
    std::string_view Name() const override { return FeatureName; }
    // Gets a component that was already found, so an implementation needs no null check.
    virtual void Apply(IMetaGameBoardComponent& metaGame) const = 0;
    void Execute(Game& game) const;
};

/// Sets all values.
class SetMetaGameDataCommand : public OrderedSerializer::DataClass<SetMetaGameDataCommand, IMetaGameCommand> {
public:
    static constexpr std::string_view Guid = "1AB27D2B-27A0-46D0-8EB6-F004B38591B0";
    std::int32_t Money = 0, Energy = 0;
    LevelCompletionReward CurrentLevelReward;
    // Apply sets the kinds present here and leaves the others as they are.
    std::map<InGameBoosterType, int> Boosters;

    // Serialize still accepts version 0, which holds no booster counts.
    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
    void Apply(IMetaGameBoardComponent& metaGame) const override;
};

/// Changes the count of one kind of booster.
class UpdateInGameBoosterCountCommand
    : public OrderedSerializer::DataClass<UpdateInGameBoosterCountCommand, IMetaGameCommand> {
public:
    static constexpr std::string_view Guid = "D961EC22-18C8-4E83-ACEF-B528F5FE258B";
    ValueChangeType ChangeType = ValueChangeType::Set;
    InGameBoosterType BoosterType = InGameBoosterType::Single;
    // The new count for Set, else the amount to add or take away.
    std::int32_t Value = 0;

    UpdateInGameBoosterCountCommand() = default;
    UpdateInGameBoosterCountCommand(ValueChangeType change, InGameBoosterType booster, int value)
        : ChangeType(change), BoosterType(booster), Value(value) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
    void Apply(IMetaGameBoardComponent& metaGame) const override;
};

} // namespace Puzzle::Match3
