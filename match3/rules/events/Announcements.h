#pragma once

#include "match3/rules/playing/GameStartItem.h"
#include "puzzle/game/Features.h"
#include "puzzle/locks/LockStack.h"

// Announcements before a level begins. Each lasts until the screen sends a command that the player has seen it.
namespace Puzzle::Match3 {

/// Base of the announcements: delays the start of the level from Begin() until Complete().
class IAnnouncement : public IBoardComponent, public IGameStartItem {
public:
    using IBoardComponent::IBoardComponent;

    void Complete();

    void AddState(StateDigest& digest) const override;

protected:
    void Begin(std::function<void()> newOnEnd) { onEnd = std::move(newOnEnd); }

private:
    std::function<void()> onEnd; // null = no announcement is running
};

class PersonalRewardBoardComponentData : public BoardComponentData<PersonalRewardBoardComponentData> {
public:
    static constexpr std::string_view Name = "PersonalReward", Guid = "742D7501-FED4-45B9-8BA6-3F43AB9D4BC3";
};

/// Sets how many moves events add to the level, and how many they take away.
class PersonalRewardInitCommand : public Command<PersonalRewardInitCommand> {
public:
    static constexpr std::string_view FeatureName = PersonalRewardBoardComponentData::Name,
                                      Guid = "90CA0576-BB6F-4F71-B4C3-4486A42A449A";
    std::int32_t AdditionalMoves, ReducedMoves;

    explicit PersonalRewardInitCommand(int additionalMoves = 0, int reducedMoves = 0)
        : AdditionalMoves(additionalMoves), ReducedMoves(reducedMoves) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(AdditionalMoves, ReducedMoves); }
};

/// Sent when the player has seen the additional moves.
class PersonalRewardConsumeCommand : public Command<PersonalRewardConsumeCommand> {
public:
    static constexpr std::string_view FeatureName = PersonalRewardBoardComponentData::Name,
                                      Guid = "42C6EF81-231D-4BC7-9423-3CF697BB0A9D";
};

/// Changes the number of moves at the start of a level. Removed moves are subtracted at once, without any animation.
/// Additional moves are announced by Show: the view shows them, and adds them itself by an
/// `UpdateLoseObjectiveCommand`. The input is locked until the player has seen them.
class IPersonalRewardBoardComponent : public EntityOf<IAnnouncement, PersonalRewardBoardComponentData> {
public:
    mutable Base::Signal<int /*moves*/> Show;

    using EntityOf::EntityOf;

    int Priority() const override { return 3; }
    void ProcessOnGameStart(std::function<void()> onProcessEnd) override;
    void Process(const ICommand& command);
    void AddState(StateDigest& digest) const override;

private:
    int additionalMoves = 0;
    const std::shared_ptr<ReleasableLock> inputLock = std::make_shared<ReleasableLock>();
};

class PersonalRewardComponentFeature
    : public CommandedBoardComponentFeature<PersonalRewardComponentFeature, IPersonalRewardBoardComponent> {
public:
    static constexpr std::string_view Guid = "15A6676A-77F9-4A33-AFBF-6C6D492DE4CC";
};

class PvpEventBoardComponentData : public BoardComponentData<PvpEventBoardComponentData> {
public:
    static constexpr std::string_view Name = "PvpEvent", Guid = "5E3FE9A1-D2F4-4BCD-BE50-2F696856DA95";
};

/// Says whether the level counts for a duel.
class PvpEventInitCommand : public Command<PvpEventInitCommand> {
public:
    static constexpr std::string_view FeatureName = PvpEventBoardComponentData::Name,
                                      Guid = "CD14DC53-5D98-4042-B7AF-AC8EAE8AA14F";
    bool IsActive;

    explicit PvpEventInitCommand(bool isActive = false) : IsActive(isActive) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.Add(IsActive); }
};

/// Sent when the player has seen the announcement of the duel.
class PvpEventCompleteCommand : public Command<PvpEventCompleteCommand> {
public:
    static constexpr std::string_view FeatureName = PvpEventBoardComponentData::Name,
                                      Guid = "97683DAA-D924-4879-8DB0-0B97D7D72F71";
};

/// Announces a duel at the start of the level, and lets colour lightnings earn points for it.
class IPvpEventBoardComponent : public EntityOf<IAnnouncement, PvpEventBoardComponentData> {
public:
    mutable Base::Signal<> Show;

    using EntityOf::EntityOf;

    int Priority() const override { return 1; }
    void ProcessOnGameStart(std::function<void()> onProcessEnd) override;
    void Process(const ICommand& command);
    void AddState(StateDigest& digest) const override;

private:
    bool isActive = false;
};

class PvpEventBoardComponentFeature
    : public CommandedBoardComponentFeature<PvpEventBoardComponentFeature, IPvpEventBoardComponent> {
public:
    static constexpr std::string_view Guid = "7BEAC579-9C9B-4618-827D-97547264F9AB";
};

} // namespace Puzzle::Match3
