#pragma once

#include "developer/MergeCheats.h"
#include "engine/time/OwnRoutine.h"
#include "game/TestPurchaser.h"
#include "match3/view/feedback/LevelFeedback.h"
#include "merge/window/MainWindow.h"
#include "meta/GameSounds.h"

#include <optional>

/// Merge board for developers, without the rest of the game. It starts with 10000 coins, purchases cost nothing, and a
/// panel offers cheats.
class MergeTable final : MergeGame::IMergeHost {
public:
    explicit MergeTable(Modules::Sound::SoundManager& sounds);

    /// Starts a new game on the given test board, or as a new player if there is none.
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
    int CurrentProgressLevel() const override { return passLevel; }
    bool CheckCondition(const std::string& condition) const override { return condition == "true"; }

    void FillMenu();
    /// Writes the analytics events of the merge board into the log.
    void LogAnalytics();

    Dodi::GameSounds uiSounds;
    Puzzle::Match3::LevelFeedback sounds;
    std::map<MergeGame::CurrencyType, int> money;
    TestPurchaser purchaser;
    int passLevel = 1;
    Base::TimeSpan shift; // added to the clock by cheats
    Engine::Ref<MergeGame::MergeController> merge;
    std::optional<Puzzle::Match3::ToolWindow> menu;
    std::optional<MergeCheats> cheats;
    Base::Connections events;
    Engine::OwnRoutine restoring; // gives one energy a minute
};
