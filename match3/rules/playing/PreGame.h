#pragma once

#include "match3/rules/boosters/BoosterTypes.h"
#include "match3/rules/playing/GameStartItem.h"
#include "puzzle/game/Features.h"
#include "puzzle/locks/LockStack.h"
#include "puzzle/values/ValueRef.h"

// Board components that work before the first move of the player.
namespace Puzzle::Match3 {

class PreBoostersBoardComponentData : public BoardComponentData<PreBoostersBoardComponentData> {
public:
    static constexpr std::string_view Name = "PreBoosters", Guid = "6F818798-89AD-443C-B0FD-72EDF6E3CF3C";
};

/// Adds a special piece to the board that the player has chosen before the level.
class PreBoosterCommand : public Command<PreBoosterCommand> {
public:
    static constexpr std::string_view FeatureName = "PreBoosters", Guid = "A923D004-41BF-491A-B4B7-0F8EB3686A65";
    StartBoosterType BoosterType;

    explicit PreBoosterCommand(StartBoosterType type = StartBoosterType::Bomb) : BoosterType(type) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(BoosterType); }
};
/// Adds a special piece to the board that the player has bought together with more moves.
class InGameBonusCommand : public Command<InGameBonusCommand> {
public:
    static constexpr std::string_view FeatureName = "PreBoosters", Guid = "F20864A9-A2AF-42F8-A0F8-EAF155F66225";
    InGameBonusType BonusType;

    explicit InGameBonusCommand(InGameBonusType type = InGameBonusType::Bomb) : BonusType(type) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(BonusType); }
};

/// Puts the pieces of PreBoosterCommand and InGameBonusCommand onto the board, one after the other while the board is
/// stable.
class PreBoostersBoardComponent : public BoardComponent<PreBoostersBoardComponentData> {
public:
    using BoardComponent::BoardComponent;

    /// True if seekers send more helicopters than usual in this level. Nothing in the game sets it.
    bool ColorSeekerBoosterIsActive = false;

    void Process(const ICommand& command);

private:
    void QueuePiece(StartBoosterType type);
};

class PreBoostersBoardComponentFeature
    : public CommandedBoardComponentFeature<PreBoostersBoardComponentFeature, PreBoostersBoardComponent> {
public:
    static constexpr std::string_view Guid = "600BFEBA-2F78-4064-B712-5790FAE23A5E";
};

/// Returns the record of a special piece; a rocket gets a random direction. Returns null for unknown types.
std::shared_ptr<ICellObjectData> MakeBonusPiece(Game& game, StartBoosterType type);

class PreGameAnimationBoardComponentData : public BoardComponentData<PreGameAnimationBoardComponentData> {
public:
    static constexpr std::string_view Name = "PreGameAnimation", Guid = "D2DC5E72-D63F-4377-9003-B995E752D567";
};

class PreGameAnimationBoardComponentFeature;

/// Locks the player's input while views animate the appearance of the board.
class IPreGameAnimationBoardComponent : public BoardComponent<PreGameAnimationBoardComponentData>,
                                        public IGameStartItem {
public:
    mutable Base::Signal<> AnimationStarted, AnimationEnded;

    IPreGameAnimationBoardComponent(const Origin& origin, const PreGameAnimationBoardComponentFeature& feature)
        : BoardComponent(origin), feature(feature) {}

    int Priority() const override { return 2; }
    void ProcessOnGameStart(std::function<void()> onProcessEnd) override;
    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

private:
    const PreGameAnimationBoardComponentFeature& feature;
    std::function<void()> onEnd; // null while no animation runs
    DeltaTime time;
    const std::shared_ptr<ReleasableLock> inputLock = std::make_shared<ReleasableLock>();
};

class PreGameAnimationBoardComponentFeature
    : public BoardComponentFeature<PreGameAnimationBoardComponentFeature, IPreGameAnimationBoardComponent> {
public:
    static constexpr std::string_view Guid = "B9D3BF2F-7E20-4A3F-A790-8CA856888177";
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(2000);

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        BoardComponentFeature::Serialize(s);
        s.AddAny(ReleaseTime);
    }
};

class PregameInitializeBoardComponentData : public BoardComponentData<PregameInitializeBoardComponentData> {
public:
    static constexpr std::string_view Name = "PregameInitialize", Guid = "0E5D7C1A-94B8-4F36-A2C7-61D3B8F5E920";
};

/// Schedules a function that is called once, at the start of the level. It is not stored in recordings.
class PregameInitializeScheduleCommand : public Command<PregameInitializeScheduleCommand> {
public:
    static constexpr std::string_view FeatureName = "PregameInitialize", Guid = "B81F4E63-27D0-4A9C-8E15-F39A6C0D72B4";
    std::function<void()> Process;

    explicit PregameInitializeScheduleCommand(std::function<void()> process = nullptr) : Process(std::move(process)) {}
};

/// Calls the functions of all PregameInitializeScheduleCommands at the start of the game. The rules of the shipped
/// levels do not contain this component.
class PregameInitialize : public BoardComponent<PregameInitializeBoardComponentData>, public IGameStartItem {
public:
    using BoardComponent::BoardComponent;

    void Process(const ICommand& command);
    int Priority() const override { return 2; }
    void ProcessOnGameStart(std::function<void()> onProcessEnd) override;

private:
    std::vector<std::function<void()>> functions;
};

class PregameInitializeFeature : public CommandedBoardComponentFeature<PregameInitializeFeature, PregameInitialize> {
public:
    static constexpr std::string_view Guid = "47C2A9F0-6B3E-4D81-B5F4-0A8E93D61C7B";
    bool WorkInEditor() const override { return true; }
};

} // namespace Puzzle::Match3
