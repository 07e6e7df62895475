#pragma once

#include "engine/time/Ask.h"
#include "engine/time/OwnRoutine.h"
#include "features/GameFeature.h"

namespace Dodi {

class RateUsConfig final : public RemoteConfigForControllerWithInstance<RateUsConfig> {
public:
    struct RateUsTriggerData {
        Dodi::TriggerData TriggerData; // at exactly this level
        bool WithReward = false;
        void Describe(Base::Fields& f) { FIELDS(f, TriggerData, WithReward); }
    };
    struct RateUsRewardInfo {
        std::string Id;
        std::vector<RewardInfo> RewardInfos;
        void Describe(Base::Fields& f) { FIELDS(f, Id, RewardInfos); }
    };
    std::int32_t ShowPriority = 0;
    std::int32_t ApplyRewardPriority = 0, EndLevelAnimationOrder = 0; // not used, like IsInUnlockableSequence
    bool IsInUnlockableSequence = false;
    std::vector<RateUsTriggerData> StartEventTriggerDatas;
    RateUsRewardInfo CompleteEventRewardInfo;

    void Describe(Base::Fields& f) override;
};

enum class RateUsEventState : std::int32_t { None, InProgress, Closed, Completed };

class RateUsStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "RateUs";
    static constexpr int StorageVersion = 1;

    RateUsEventState StateType = RateUsEventState::None;
    std::int32_t LevelOnWindowShow = 0;

    void Describe(Base::Fields& f) override { f("StateType", StateType)("LevelOnWindowShow", LevelOnWindowShow); }
};

/// Asks the player at certain levels to rate the game, until they have done so.
class RateUsController final : public GameFeature<RateUsConfig, RateUsStorage>,
                               public IEnterMetaShowChainHandler,
                               public IMatch3LevelCompleteHandler {
public:
    RateUsController(MainManager& game, const RateUsConfig& config);

    int GetPriority() const override { return config.ShowPriority; }
    bool IsNeedLockInputBeforeShowChain() const override { return false; }
    void Show(GameState from, Engine::Completion<Shown> done) override;
    void CompleteMatch3(bool isWin, int pointsFactor) override;

    void ForceStart() override { Cheat_ForceStart(); }
    std::vector<DeveloperCommand> DeveloperCommands() override;
    /// Asks now, without a change to the saved state.
    void Cheat_ForceStart();
    void Cheat_ResetState();
    /// Pays the reward without opening the store.
    void Cheat_SetFakeReview(bool state) { isFakeReviewPrize = state; }
    bool Cheat_GetFakeReview() const { return isFakeReviewPrize; }

protected:
    bool IsNeedToBeActive() const override;
    void End() override { asking.Stop(); }
    std::vector<std::string> Windows() const override { return {"RateUsMainWindow", "RateUsRewardWindow"}; }

private:
    bool isForceStarted = false; // a developer has started the question: its answer is not saved
    bool isFakeReviewPrize = false;

    bool IsAtTriggerLevel() const;
    bool IsNeedReward() const;
    void SetState(RateUsEventState state) const;
    void StartAsking(Engine::Completion<Shown> done);
    /// Returns true if the player wants to rate the game.
    Engine::Ask<bool> ShowWindow();
    void OnAsked() const;
    Engine::Routine Rate();

    Engine::OwnRoutine asking;
};

} // namespace Dodi
