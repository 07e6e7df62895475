#pragma once

#include "app/conditions/ConditionsChecker.h"
#include "app/features/FeatureController.h"
#include "app/features/Hooks.h"
#include "features/merge/MergeEvent.h"
#include "match3/view/feedback/LevelFeedback.h"
#include "ui/states/GameState.h"

#include <optional>

namespace Dodi {

class EventWidget;
class MainManager;

/// Lends the player's money and energy to the merge board.
class MergeHost final : public MergeGame::IMergeHost, public MergeGame::IPurchaser {
public:
    MergeHost(MainManager& game, const MergeFeatureConfig& config, MergeEventSave& save);

    /// What has come back since somebody last asked.
    void RestoreEnergy();

    Base::DateTime RealTime() const override;
    int Amount(MergeGame::CurrencyType currency) const override;
    void Add(MergeGame::CurrencyType currency, int value, const std::string& reason, bool paid) override;
    void Spend(MergeGame::CurrencyType currency, int value, const std::string& reason, bool sendEvent) override;
    int MaximalEnergy() const override { return config.MaxEnergy; }
    int SecondsToRestoreEnergy() const override;
    int CurrentProgressLevel() const override { return 0; }
    bool CheckCondition(const std::string& condition) const override;
    /// Nothing of the board is sold for real money yet.
    void TryBuy(const std::string&, const MergeGame::PurchasePendingData&, Result result) override { result(false); }

private:
    MainManager& game;
    const MergeFeatureConfig& config;
    MergeEventSave& save;
    const ConditionVariables variables;
};

/// Leads the player to the merge board and keeps what he has there.
class MergeFeatureController final : public FeatureController, public IEnterMetaHandler {
public:
    MergeFeatureController(MainManager& game, const MergeFeatureConfig& config);

    void EnterMeta(GameState from) override;
    /// That of today; it begins with the first visit.
    MergeEventSave& CurrentEvent();

protected:
    void Activate(Outcome done) override;
    void Deactivate(Outcome done, bool isForced) override;

private:
    bool IsNeedToBeActive() const;

    MainManager& game;
    const MergeFeatureConfig& config;
    Engine::Ref<EventWidget> widget;
    Base::Connection click;
};

class MergeStateSwitcher final : public GameStateSwitcher {
public:
    MergeStateSwitcher(MainManager& game, MergeFeatureController& feature, const MergeFeatureConfig& config)
        : game(game), feature(feature), config(config) {}

    Engine::Routine OnEnter(GameState previous, Payload payload, LoadingTask& loading) override;
    Engine::Routine OnLeave(GameState next) override;

private:
    void Save();

    MainManager& game;
    MergeFeatureController& feature;
    const MergeFeatureConfig& config;
    std::optional<MergeHost> host;
    std::optional<Puzzle::Match3::LevelFeedback> sounds;
    Engine::Ref<MergeGame::MergeController> merge;
    Base::Connections events;
};

} // namespace Dodi
