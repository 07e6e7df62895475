#include "features/merge/MergeFeatureController.h"

#include "app/conditions/PlayerVariables.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/content/JsonFields.h"
#include "engine/files/Files.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "features/common/EventWidget.h"
#include "match3/view/feedback/FeedbackTable.h"
#include "merge/window/MainWindow.h"
#include "meta/MainManager.h"
#include "meta/home/Home.h"

#include <algorithm>
#include <stdexcept>

namespace Dodi {

using Engine::App;
using Currency = MergeGame::CurrencyType;

// --- records

void MergeFeatureConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    const auto remote = [&](const char* name, auto& value) { f(name, value, {.remote = name}); };
    remote("Id", Id);
    remote("EndDate", EndDate);
    remote("StartEnergy", StartEnergy);
    remote("MaxEnergy", MaxEnergy);
    remote("EnergyRestoreSeconds", EnergyRestoreSeconds);
    remote("UnlockTriggerData", UnlockTriggerData);
}

void MergeEventSave::Describe(Base::Fields& f) {
    f("energy", energy)("questPoints", questPoints)("ConfigId", ConfigId)("StartDate", StartDate)("EndDate", EndDate);
    f("LastPlayDate", LastPlayDate)("BoardSaveData", Game.State)("QuestsData", Game.Quests)("BankData", Game.Bank);
    f("StackData", Game.Stack)("EnergyOutOfferData", Game.EnergyOffer)("LastEnergyCheckTime", LastEnergyCheckTime);
}

// --- the host

MergeHost::MergeHost(MainManager& game, const MergeFeatureConfig& config, MergeEventSave& save)
    : game(game), config(config), save(save), variables(PlayerVariables(game.now, game.currencies, game.lives)) {}

void MergeHost::RestoreEnergy() {
    const Base::DateTime now = game.now();
    const auto step = Base::TimeSpan::FromSeconds(config.EnergyRestoreSeconds);
    if (save.energy >= config.MaxEnergy || now < save.LastEnergyCheckTime) save.LastEnergyCheckTime = now;
    const auto count = (now - save.LastEnergyCheckTime).Ticks() / std::max<std::int64_t>(step.Ticks(), 1);
    const int restored = static_cast<int>(std::min<std::int64_t>(count, config.MaxEnergy - save.energy));
    if (restored <= 0) return;
    save.energy += restored;
    save.LastEnergyCheckTime += Base::TimeSpan(step.Ticks() * count);
}

Base::DateTime MergeHost::RealTime() const { return game.now(); }

int MergeHost::SecondsToRestoreEnergy() const {
    if (save.energy >= config.MaxEnergy) return -1;
    const double passed = (game.now() - save.LastEnergyCheckTime).TotalSeconds();
    return std::max(config.EnergyRestoreSeconds - static_cast<int>(passed), 0);
}

int MergeHost::Amount(Currency currency) const {
    if (currency == Currency::Coins) return game.currencies.GetHardCurrency();
    return currency == Currency::Energy ? save.energy : save.questPoints;
}

void MergeHost::Add(Currency currency, int value, const std::string& reason, bool paid) {
    const auto expense = paid ? ExpenseType::Paid : ExpenseType::Free;
    if (currency == Currency::Coins) return game.currencies.AddHardCurrency(value, expense, "merge_" + reason);
    (currency == Currency::Energy ? save.energy : save.questPoints) += value;
}

void MergeHost::Spend(Currency currency, int value, const std::string& reason, bool) {
    if (currency == Currency::Coins) {
        game.currencies.TrySpendHardCurrency(value, "merge_" + reason);
        return;
    }
    if (currency == Currency::Energy) RestoreEnergy(); // the time for the next one begins now
    (currency == Currency::Energy ? save.energy : save.questPoints) -= value;
}

bool MergeHost::CheckCondition(const std::string& condition) const {
    return ConditionsChecker(variables).Check(condition).IsTrue;
}

// --- the event

MergeFeatureController::MergeFeatureController(MainManager& game, const MergeFeatureConfig& config)
    : FeatureController("MergeFeatureController", config), game(game), config(config) {
    game.states.AddSwitcher<MergeStateSwitcher>(GameState::Merge, game, *this, config);
}

/// As designers have laid it out.
static MergeGame::MergeSaveData ReadStartBoard() {
    MergeGame::MergeSaveData start{MergeGame::MergeSaveData::CurrentVersion, MergeGame::BoardData()};
    const std::string path = App().settings.contentFolder + "/configs/merge/StartBoard.json";
    const auto text = Engine::Files::Read(path);
    if (!text || !Engine::FromJsonText(*text, *start.Board)) Engine::Log::Error("There is no board in " + path);
    return start;
}

MergeEventSave& MergeFeatureController::CurrentEvent() {
    auto& events = game.storage.GetOrCreateItem<MergeFeatureSave>().Events;
    if (events.empty() || events.back().ConfigId != config.Id) {
        MergeEventSave& begun = events.emplace_back();
        begun.ConfigId = config.Id;
        begun.energy = config.StartEnergy;
        begun.StartDate = begun.LastEnergyCheckTime = game.now();
        begun.EndDate = config.EndDate;
        begun.Game.State = ReadStartBoard();
    }
    return events.back();
}

bool MergeFeatureController::IsNeedToBeActive() const {
    const bool isKnown = game.progress.CurrentMatch3LevelIndex() >= config.UnlockTriggerData.Match3LevelIndex;
    return (isKnown || CheatActivated()) && game.now() < config.EndDate;
}

void MergeFeatureController::Activate(Outcome done) { done(IsNeedToBeActive()); }
void MergeFeatureController::Deactivate(Outcome done, bool isForced) { done(isForced || !IsNeedToBeActive()); }

void MergeFeatureController::EnterMeta(GameState) {
    MetaScreen* screen = game.CurrentHome ? game.CurrentHome->Screen() : nullptr;
    const auto original = App().content.Load<EventWidget>("features/merge/MergeWidget");
    if (!screen || !original) return;
    if (!widget) widget = &screen->AddEventWidget(*original, true);
    const bool isLocked = !IsAvailableByLevel() && !CheatActivated();
    widget->SetLocked(isLocked);
    widget->SetBadge(0);
    widget->State().Show(isLocked ? Base::Format(App().languages.GetLocalizedText("eventsannouncer.level"),
                                                 config.StartEventTriggerData.Match3LevelIndex)
                                  : App().languages.GetLocalizedText("merge.widget"));
    click = widget->Clicked.Subscribe([this, isLocked] {
        if (!isLocked) game.states.SwitchToState(GameState::Merge);
    });
}

// --- on the board

Engine::Routine MergeStateSwitcher::OnEnter(GameState, Payload, LoadingTask&) {
    MergeEventSave& save = feature.CurrentEvent();
    host.emplace(game, config, save);
    host->RestoreEnergy();
    sounds.emplace(game.soundManager, App().content.Load<Puzzle::Match3::FeedbackTable>("merge/Sounds"));
    merge = &Engine::Copy(*App().content.Load<MergeGame::MergeController>("merge/Game"));
    game.ui.GameplayCamera = &merge->Camera();
    if (!merge->StartGame({*host, *host, &*sounds, {}}, save.Game)) throw std::runtime_error("There is no merge board");
    save.LastPlayDate = game.now();

    const auto isThere = std::make_shared<bool>(false);
    game.ui.Screens->Show("MergeScreen", [this, isThere](BaseFrame* frame) {
        *isThere = true;
        auto* window = dynamic_cast<MergeGame::MainWindow*>(frame);
        if (!window || !merge) return;
        window->SetGame(*merge);
        events.Clear();
        events += window->OnExitRequest.Subscribe([this] { game.states.SwitchToState(GameState::Design); });
        events += window->OnMach3StartRequest.Subscribe([this] { game.states.SwitchToState(GameState::Match3); });
        events += App().Paused.Subscribe([this] { Save(); });
        events += App().Quitting.Subscribe([this] { Save(); });
    });
    co_await Engine::Until([isThere] { return *isThere; });
    game.ui.EnableUi();
}

void MergeStateSwitcher::Save() {
    if (!merge) return;
    feature.CurrentEvent().Game = merge->GetState();
    game.storage.MarkForSaving<MergeFeatureSave>();
    game.storage.Flush();
}

Engine::Routine MergeStateSwitcher::OnLeave(GameState) {
    merge->ReleaseReserved();
    Save();
    events.Clear();
    game.ui.Screens->Hide();
    merge->Object().DestroyNow();
    sounds.reset();
    host.reset();
    return {};
}

} // namespace Dodi
