#pragma once

#include "match3/rules/playing/GameStartItem.h"
#include "puzzle/game/Features.h"
#include "puzzle/locks/LockStack.h"

/// What the player has to see before a level begins. It lasts until the screen says that he has seen it.
namespace Puzzle::Match3 {

/// Keeps the start of the level waiting.
class IAnnouncement : public IBoardComponent, public IGameStartItem {
public:
    using IBoardComponent::IBoardComponent;

    void Complete();

    void AddState(StateDigest& digest) const override;

protected:
    void Begin(std::function<void()> newOnEnd) { onEnd = std::move(newOnEnd); }

private:
    std::function<void()> onEnd; // while it lasts
};

class PersonalRewardBoardComponentData : public BoardComponentData<PersonalRewardBoardComponentData> {
public:
    static constexpr std::string_view Name = "PersonalReward", Guid = "742D7501-FED4-45B9-8BA6-3F43AB9D4BC3";
};

/// How many moves events outside the level add to it, and take from it.
class PersonalRewardInitCommand : public Command<PersonalRewardInitCommand> {
public:
    static constexpr std::string_view FeatureName = PersonalRewardBoardComponentData::Name,
                                      Guid = "90CA0576-BB6F-4F71-B4C3-4486A42A449A";
    std::int32_t AdditionalMoves, ReducedMoves;

    explicit PersonalRewardInitCommand(int additionalMoves = 0, int reducedMoves = 0)
        : AdditionalMoves(additionalMoves), ReducedMoves(reducedMoves) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(AdditionalMoves, ReducedMoves); }
};

/// The player has seen them.
class PersonalRewardConsumeCommand : public Command<PersonalRewardConsumeCommand> {
public:
    static constexpr std::string_view FeatureName = PersonalRewardBoardComponentData::Name,
                                      Guid = "42C6EF81-231D-4BC7-9423-3CF697BB0A9D";
};

/// Takes moves from the player in silence. More moves are for all to see: whoever shows them adds them, too, by an
/// `UpdateLoseObjectiveCommand`. Meanwhile the player cannot touch anything.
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

/// Whether the level counts for a duel.
class PvpEventInitCommand : public Command<PvpEventInitCommand> {
public:
    static constexpr std::string_view FeatureName = PvpEventBoardComponentData::Name,
                                      Guid = "CD14DC53-5D98-4042-B7AF-AC8EAE8AA14F";
    bool IsActive;

    explicit PvpEventInitCommand(bool isActive = false) : IsActive(isActive) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.Add(IsActive); }
};

/// The player has seen it.
class PvpEventCompleteCommand : public Command<PvpEventCompleteCommand> {
public:
    static constexpr std::string_view FeatureName = PvpEventBoardComponentData::Name,
                                      Guid = "97683DAA-D924-4879-8DB0-0B97D7D72F71";
};

/// Lets lightnings earn points for a duel, and announces it.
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
