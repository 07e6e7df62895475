#pragma once

#include "developer/MergeCheats.h"
#include "engine/time/OwnRoutine.h"
#include "game/TestPurchaser.h"
#include "match3/view/feedback/LevelFeedback.h"
#include "merge/window/MainWindow.h"
#include "meta/GameSounds.h"

#include <optional>

/// The merge board without the rest of the game, for those who make it. Its player is rich, its store gives everything
/// for nothing, and a panel has cheats.
class MergeTable final : MergeGame::IMergeHost {
public:
    explicit MergeTable(Modules::Sound::SoundManager& sounds);

    /// From the beginning; without a board of its own as a new player does.
    void Play(std::optional<MergeGame::BoardData> board = {});

private:
    Base::DateTime RealTime() const override;
    int Amount(MergeGame::CurrencyType currency) const override { return money.at(currency); }
    void Add(MergeGame::CurrencyType currency, int value, const std::string&, bool) override {
        money[currency] += value;
    }
    void Spend(MergeGame::CurrencyType currency, int value, const std::string&, bool) override {
        money[currency] -= value;
    }
    int MaximalEnergy() const override { return 30; }
    int SecondsToRestoreEnergy() const override;
    int CurrentProgressLevel() const override { return level; }
    bool CheckCondition(const std::string& condition) const override { return condition == "true"; }

    void FillMenu();
    /// What a host would tell of the game, as lines in the log.
    void MockAnalytics();

    Dodi::GameSounds uiSounds;
    Puzzle::Match3::LevelFeedback sounds;
    std::map<MergeGame::CurrencyType, int> money;
    TestPurchaser purchaser;
    int level = 1;
    Base::TimeSpan shift; // of the clock
    Engine::Ref<MergeGame::MergeController> merge;
    std::optional<Puzzle::Match3::ToolWindow> menu;
    std::optional<MergeCheats> cheats;
    Base::Connections events;
    Engine::OwnRoutine restoring; // energy
};
