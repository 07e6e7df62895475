#pragma once

#include "match3/rules/boosters/BoosterTypes.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/playing/GameStartItem.h"
#include "match3/rules/spawning/Issuance.h"
#include "puzzle/events/ActionScheduler.h"
#include "puzzle/game/Features.h"

// Win streak: after several victories in a row, the player begins the next level with special pieces.
namespace Puzzle::Match3 {

class WinStreakBoardComponentFeature;

class WinStreakBoardComponentData : public BoardComponentData<WinStreakBoardComponentData> {
public:
    static constexpr std::string_view Name = "WinStreak", Guid = "FED7781A-B35C-46F4-B37F-B0A826A12B01";
};

/// Sets the level of the streak, and its special pieces. Must be sent before the level begins.
class WinStreakCommand : public Command<WinStreakCommand> {
public:
    static constexpr std::string_view FeatureName = WinStreakBoardComponentData::Name,
                                      Guid = "98F1557B-4FB1-4B6D-8FAD-1EBC6C6D64EC";
    std::int32_t WinStreakLevel;
    std::vector<StartBoosterType> Bonuses;

    explicit WinStreakCommand(int level = 0, std::vector<StartBoosterType> bonuses = {})
        : WinStreakLevel(level), Bonuses(std::move(bonuses)) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(WinStreakLevel, Bonuses); }
};

enum class WinStreakStep : std::int32_t {
    None,
    Playing,               // the pieces fly to the board, one after the other
    WaitingForFreeObjects, // no chip is left that could be replaced
    Finished,
};

/// Lets the special pieces fly to chips, which they replace on arrival. The input is locked meanwhile.
class IWinStreakBoardComponent : public BoardComponent<WinStreakBoardComponentData>, public IGameStartItem {
public:
    using Pieces = std::vector<std::shared_ptr<ICellObjectData>>;

    // For views. The last piece of the list flies first.
    mutable Base::Signal<const Pieces&, int /*level of the streak*/> PrepareBoosters;
    mutable Base::Signal<> SpawnStart, SpawnEnd;
    mutable Base::Signal<const Cell&, int /*index of the piece*/, DeltaTime /*flight*/> ReplaceObjectStarted;
    mutable Base::Signal<const ICellObject&> ReplaceObjectFinished;
    mutable Base::Signal<> BeforeFly, AfterFly; // raised together with ReplaceObjectStarted and ReplaceObjectFinished
    mutable Base::Signal<> UserUnlocked;        // also raised if there are no pieces

    IWinStreakBoardComponent(const Origin& origin, const WinStreakBoardComponentFeature& feature);

    int Priority() const override { return 6; }
    void ProcessOnGameStart(std::function<void()> onProcessEnd) override;
    void Process(const ICommand& command);
    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;

private:
    bool TryBegin();
    void SendNext();
    void Land(Cell& cell, IChipCellObject& chip, const ICellObjectData& piece);
    void End(WinStreakStep newStep);
    void Unlock();

    const WinStreakSettings& settings;
    IssuancePlaces places;
    int level = 0;
    Pieces pieces; // still to come
    WinStreakStep step = WinStreakStep::None;
    std::function<void()> onProcessEnd;
    std::shared_ptr<ReleasableLock> lock; // on the input and on reshuffles
    ActionScheduler actions;
};

class WinStreakBoardComponentFeature
    : public CommandedBoardComponentFeature<WinStreakBoardComponentFeature, IWinStreakBoardComponent> {
public:
    static constexpr std::string_view Guid = "C15C0E39-5923-4627-9D96-76359E306BB6";
    WinStreakSettings Settings;
    std::vector<EntityTypeId> LowPriority; // special pieces; new pieces appear away from them if possible

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

} // namespace Puzzle::Match3
