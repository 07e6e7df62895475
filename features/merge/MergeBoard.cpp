/*
 * Runs the merge board as a state of the game. MergeHost answers the board's questions and passes
 * its payments on to the game's managers or to the event. MergeStateSwitcher creates the host, the
 * sounds and the board in OnEnter(), starts the board from the saved state and connects its screen
 * in Listen(). Refresh() copies the board into the event's save from time to time, and OnLeave()
 * does so a last time before Discard() destroys everything. The board can exist without its
 * window, so methods that can run between the two check both.
 */
#include "features/merge/MergeBoard.h"

#include "app/economy/Consumables.h"
#include "app/economy/Currencies.h"
#include "app/economy/MultiplierManager.h"
#include "app/settings/SettingsManager.h"
#include "app/shop/Shop.h"
#include "app/storage/StorageManager.h"
#include "base/Find.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/content/CopyOf.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/time/Ask.h"
#include "engine/time/Clock.h"
#include "features/merge/MergeFeatureController.h"
#include "match3/screen/windows/DifficultySkin.h"
#include "match3/view/feedback/FeedbackTable.h"
#include "meta/MainManager.h"
#include "meta/home/LevelStart.h"
#include "meta/home/StateSwitchers.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/LevelKinds.h"
#include "meta/match3/Match3Backgrounds.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "ui/frames/UiManager.h"
#include "ui/shop/BankWindowController.h"
#include "ui/states/GameStateManager.h"
#include "ui/states/LoadingTask.h"
#include "widgets/Effects.h"
#include "widgets/Flights.h"

#include <stdexcept>

namespace Dodi {

using Engine::App;
using Currency = MergeGame::CurrencyType;

// --- the host

MergeHost::MergeHost(MainManager& game, MergeFeatureController& feature, EventInstance& event)
    : game(game), feature(feature), event(event) {}

Base::DateTime MergeHost::RealTime() const { return game.now(); }

int MergeHost::Amount(Currency currency) const {
    // Coins belong to the whole game, whereas energy and quest points are part of the event's save
    // and end with it.
    if (currency == Currency::Coins) return game.currencies.GetHardCurrency();
    return currency == Currency::Energy ? event.Save.energy : event.Save.questPoints;
}

// Only coins and energy are told apart as paid or free; quest points are added without a reason.
void MergeHost::Add(Currency currency, int value, const std::string& reason, bool paid) {
    const auto expense = paid ? ExpenseType::Paid : ExpenseType::Free;
    if (currency == Currency::Coins) return game.currencies.AddHardCurrency(value, expense, MergePurpose(reason));
    if (currency == Currency::Energy)
        event.AddEnergy(value, expense, reason);
    else
        event.AddQuestPoints(value);
}

void MergeHost::Spend(Currency currency, int value, const std::string& reason, bool sendEvent) {
    if (currency == Currency::Coins) { // analytics must see the balance before the change
        const int balance = game.currencies.GetHardCurrency();
        // With a balance of 100 and a price of 30, this call is given 100, and the next one sets
        // 70.
        game.consumables.Spend(ConsumableType::HardCurrency, value, balance, sendEvent ? reason : "");
        game.currencies.SetHardCurrency(balance - value);
    } else if (currency == Currency::Energy) {
        event.CheckEnergyTimer(game.now()); // first adds what has been restored so far
        event.SpendEnergy(value, reason);
    } else {
        event.SpendQuestPoints(value);
    }
}

int MergeHost::MaximalEnergy() const { return event.GetMaxEnergy(); }
int MergeHost::SecondsToRestoreEnergy() const { return event.SecondsToNextEnergy(game.now()); }
// An event without a pass counts as level 0.
int MergeHost::CurrentProgressLevel() const { return event.Pass ? event.Pass->Stage() : 0; }

MergeGame::SpScoreData MergeHost::CurrentScoreData() const {
    // After the last level there is no next goal, so the score data keeps its defaults.
    if (!event.Pass || event.Pass->AllLevelsCompleted()) return {};
    const int level = event.Pass->ActualLevel();
    return {event.Pass->Progress(level), event.Pass->Goal(level)};
}

bool MergeHost::IsRewardWindowAvailable() const { return feature.Pass().IsLevelUp(); }

auto MergeHost::PremiumOffer() const -> std::optional<PremiumBonus> {
    // Once the golden pass is active, the board gets no offer to show.
    if (!event.Pass || event.Save.BattlePass.IsPremiumActive) return {};
    return PremiumBonus{event.Config.BattlePassAdditionalMaxEnergy, event.Config.BattlePassAdditionalEnergy,
                        game.shop.store.GetPrice(event.Config.BattlePass.InAppId),
                        Engine::Translate(event.Config.BattlePass.NameKey),
                        feature.Config().Data.BattlePassBankItemPrefab};
}

bool MergeHost::IsSellingPremium() const { return feature.Pass().IsSelling(); }
int MergeHost::UnclaimedRewardAmount() const { return event.AvailableUnclaimedRewardAmount(); }

int MergeHost::UnclaimedCardStages() const { return event.UnclaimedStages(); }
Base::TimeSpan MergeHost::TimeLeft() const { return event.Save.EndDate - game.now(); }
bool MergeHost::IsMultiplierActive() const { return game.multiplier.IsMultiplierActive(); }

bool MergeHost::CheckCondition(const std::string& condition) const {
    return game.shop.conditions.Check(condition).IsTrue;
}

bool MergeHost::IsHintEnabled() const { return game.settings.IsHintActive(); }

// --- at the board

/// Returns the background of levels in this room. It may be empty: the board then uses its own.
static std::string BackgroundOfRoom(RoomType room) {
    const auto* backgrounds = Match3BackgroundsConfigDataCollection::Instance();
    // Either the whole collection or the entry for this room may be missing.
    const auto* background =
        backgrounds ? Base::FindBy(backgrounds->Items(), room, &Match3BackgroundConfig::RoomType) : nullptr;
    return background ? background->Background : "";
}

Engine::Routine MergeStateSwitcher::OnEnter(GameState previous, Payload, LoadingTask& loading) {
    // Comes before the download: even if that fails, OnLeave() is called, and reports the exit.
    if (previous == GameState::Design) feature.Reports().ReportEvent("enter_event_merge");
    if (!co_await feature.Packages().Prewarm(loading)) throw std::runtime_error("The merge board is not downloaded");
    EventInstance* const event = feature.CurrentEvent();
    if (!event)
        throw std::runtime_error(
            "MergeStateSwitcher: screenController is null. First merge run must be with MergeStateSwitchPayload");
    // Adds the energy restored during the player's absence before the board exists and asks the
    // host for amounts.
    event->CheckEnergyTimer(game.now());
    event->Save.LastPlayDate = game.now();
    // The board is handed the host and the sounds, so both must exist before it starts.
    host.emplace(game, feature, *event);
    const EventConfig& config = event->Config;
    const auto mainConfig = MainConfigOf(trial ? trial->Config : config.MergeMainConfig);
    sounds.emplace(game.soundManager, App().content.Load<Puzzle::Match3::FeedbackTable>(mainConfig->Sounds.Table));
    merge = &Engine::CopyOf<MergeGame::MergeController>(mainConfig->Game);
    game.ui.GameplayCamera = &merge->Camera();
    // Works on a copy, so that the board of a trial can replace the player's own without touching
    // the save.
    MergeGame::StartGameData state = event->Save.Game;
    if (trial) state.State.Board = trial->Board;
    // `memory` belongs to this object and not to the board, so it outlasts Discard() and is there
    // again on the next visit. Only Abandon() empties it.
    const MergeGame::MergeServices services{.Host = *host,
                                            .Purchaser = feature.Products(),
                                            .Feedback = &*sounds,
                                            .Bank = feature.Config().Data.Bank,
                                            .Background = BackgroundOfRoom(game.meta.CurrentRoomType()),
                                            .Skin = config.MergeSkinType,
                                            .Config = mainConfig,
                                            .EnergyOffer = config.OutOfEnergyOffer,
                                            .Memory = &memory};
    // Without a board, OnLeave() has nothing to store, so a state that couldn't be loaded isn't
    // overwritten in the save.
    if (!merge->StartGame(services, std::move(state))) {
        Discard();
        throw std::runtime_error("Merge: Can't load board state");
    }
    // Starts the interval of Refresh(), because the save and the board are equal at this moment.
    storedAt = App().clock.Now();
    if (!trial) feature.Products().PayKeptRewards();
    // Coins won in the level join the purchases that Receive() has collected, and one flight shows
    // them all.
    if (previous == GameState::Match3)
        if (const auto won = game.match3.LastRewardToPay.Take()) received.Coins += won->coins;

    co_await Engine::Ask<>([this, previous](auto done) {
        game.ui.Screens->Show("MergeScreen", [this, done, previous](BaseFrame* frame) {
            // Called before the checks, so that entering goes on even if the frame can't be used.
            done();
            auto* newWindow = dynamic_cast<MergeGame::MainWindow*>(frame);
            if (!newWindow || !Board()) return; // another save may have been loaded meanwhile
            window = newWindow;
            newWindow->SetGame(*merge);
            Listen(*newWindow);
            // Empties `received`, so that the next visit doesn't show the same amounts again.
            // Before the end of the main tutorial, the flight is left out but the amounts are
            // cleared all the same.
            const MergeGame::Purchase purchase = std::exchange(received, {});
            if (merge->Board().IsMainTutorialCompleted && (purchase.Energy > 0 || purchase.Coins > 0))
                newWindow->Flights().ShowReceived(purchase);
            // Runs beside OnEnter(), which must not wait for the flights to land.
            App().scenes.routines.Start(merge.Get(), [=, this] { return OpenExits(previous == GameState::Match3); });
        });
    });
    game.ui.EnableUi();
}

Engine::Routine MergeStateSwitcher::OnAfterEnter(GameState) {
    if (Board()) merge->Appear(); // the cover disappears now, so that the player sees it
    return {};
}

void MergeStateSwitcher::OnFadeOutComplete(GameState previous) {
    if (!Board() || !window) return;
    // Waits for the cover to disappear, and leaves out trials, whose board isn't the player's own.
    if (!trial) feature.Products().DeliverPending(*merge);
    if (feature.Config().UseMainScreenPrewarm) feature.Pass().Screen.PrewarmScreenAsync();
    // The offer comes only on the way from home and never on top of a tutorial.
    if (previous == GameState::Design && !merge->Tutorials().HasActiveTutorial()) feature.Offer().Propose();
}

void MergeStateSwitcher::Listen(MergeGame::MainWindow& newWindow) {
    // Drops the connections to an earlier window, which would otherwise run requests twice.
    events.Clear();
    events += newWindow.OnExitRequest.Subscribe([this] {
        // OpenExits() decides when this and CanPlay become true; until then a press does nothing.
        if (!window->CanGoHome) return;
        sounds->EndMusic(0);
        merge->PlaySound("vo_victor_ciao1");
        game.states.SwitchToState(GameState::Design);
    });
    events += newWindow.OnMach3StartRequest.Subscribe([this] {
        if (window->CanPlay) StartLevel(game);
    });
    events += newWindow.OnEventScreenRequest.Subscribe([this] { feature.Pass().ShowEventScreen(); });
    events += newWindow.OnPremiumRequest.Subscribe([this](const char* fromScreen) {
        const auto showScreen = [this](bool isBought) {
            // The player may have left the board during the sale.
            if (isBought && Board()) feature.Pass().ShowEventScreen(true);
        };
        feature.Pass().OfferPremium(fromScreen, showScreen);
    });
    events += newWindow.OnCardsRequest.Subscribe([this] { feature.Album().Show(); });
    events += newWindow.OnBankRequest.Subscribe([this] {
        // The exchange adds the option once, however often the shop is requested. Refresh()
        // removes it when no window is left.
        if (!std::exchange(isBankOpen, true)) window->AddHudVisibilityOption({this}); // the shop shows its own counters
        game.bank.ShowBankUntil(true, [] { return true; }); // any purchase leads back to the board
    });
    events += newWindow.Flights().LevelReached.Subscribe([this] { feature.Pass().PresentLevelUp(); });
    events += merge->Saving.Subscribe([this] { feature.MarkForSaving(); });
    newWindow.SetHasCards(!feature.CurrentEvent()->Config.EventRewardsStages.empty());
    ShowLevelDifficulty();
    feature.Reports().Follow(*merge, events);
}

/// Marks the play button if the next level is hard.
void MergeStateSwitcher::ShowLevelDifficulty() {
    const LevelKind kind = game.levelKinds.Current();
    Puzzle::Match3::DifficultySkin::Apply(window->Object(), kind.difficulty,
                                          kind.type == Puzzle::Match3::LevelType::Bank);
}

// Also works away from the board, where it reads the save. A save without tutorial data counts as
// not completed.
bool MergeStateSwitcher::HasCompletedTutorial() const {
    if (Board()) return merge->Board().IsMainTutorialCompleted;
    const EventInstance* const event = feature.CurrentEvent();
    const auto* const saved = event && event->Save.Game.State.Tutorials ? &*event->Save.Game.State.Tutorials : nullptr;
    return saved && saved->IsMainTutorialCompleted;
}

// Without a window the amounts add up until the next visit: 100 coins and then 50 become one
// flight of 150.
void MergeStateSwitcher::Receive(const MergeGame::Purchase& purchase) {
    if (Board() && window) return window->Flights().ShowReceived(purchase);
    received.Energy += purchase.Energy;
    received.Coins += purchase.Coins;
}

// `onLanded` must be called in either case, because MergeBattlePass::PresentNewLevel() waits for
// it.
void MergeStateSwitcher::ShowNewLevel(Base::Vector3 from, std::function<void()> onLanded) {
    if (Board() && window)
        window->Flights().FlyNewLevel(host->CurrentProgressLevel(), from, std::move(onLanded));
    else
        onLanded();
}

Engine::Routine MergeStateSwitcher::OpenExits(bool comesFromLevel) {
    constexpr double ExitDelaySeconds = 1;
    // After a level, the play button also waits until the rewards have landed; otherwise it works
    // at once.
    window->CanPlay = !comesFromLevel;
    window->CanGoHome = false;
    co_await Engine::Until([this] {
        // A reserved amount belongs to a flight that hasn't landed yet, and leaving would cut it
        // short.
        return merge->IsPlayable() && !merge->Board().Energy.ReservedAmount() && !merge->Board().Coins.ReservedAmount();
    });
    window->CanPlay = true;
    // The way home opens a second later than the play button.
    co_await Engine::Seconds(ExitDelaySeconds);
    window->CanGoHome = true;
}

void MergeStateSwitcher::SetShown(bool isShown) {
    if (!Board()) return;
    // Flights must land while the board is still active.
    if (!isShown) LandAllFlights();
    merge->SetBoardActive(isShown);
    if (!window) return;
    window->Flights().SetCoinTargetEnabled(isShown);
    // Uses `&feature` as the key, whereas the shop uses `this`. The two reasons to hide the
    // counters can therefore overlap, and removing one leaves the other in place.
    if (isShown)
        window->RemoveHudVisibilityOption(&feature);
    else
        window->AddHudVisibilityOption({&feature});
}

void MergeStateSwitcher::StoreBoard() {
    // The board of a trial must never replace the player's own in the save.
    if (!Board() || trial || !feature.CurrentEvent()) return;
    storedAt = App().clock.Now();
    // Changes only the event's data. OnLeave() asks for the saving itself through MarkForSaving().
    feature.CurrentEvent()->Save.Game = merge->GetState();
}

// Gives the board up without storing it, together with its connections, the amounts still to be
// shown and the memory. The object itself stays until Discard().
void MergeStateSwitcher::Abandon() {
    events.Clear();
    received = {};
    if (merge) merge->ForceDeinitialize();
    memory = {};
}

void MergeStateSwitcher::Refresh() {
    if (!Board()) return;
    // With the last copy at 100 and a delay of 5, the next one is made at 105 or later.
    if (App().clock.Now() >= storedAt + feature.Config().Data.MergeScreenSaveDelay) StoreBoard();
    const bool hasWindow = game.ui.Windows->Served() || game.ui.Popups->Served();
    // The exchange comes last in the condition, so that the flag is cleared only when the counters
    // can really be given back.
    if (!hasWindow && window && std::exchange(isBankOpen, false)) window->RemoveHudVisibilityOption(this);
}

Engine::Routine MergeStateSwitcher::OnLeave(GameState next) {
    if (Board()) {
        // Leaving cuts flights off, so their amounts are released before the state is copied.
        merge->ReleaseReserved();
        StoreBoard();
        feature.MarkForSaving();
    }
    game.soundManager.StopAll();
    // The counterpart of the report in OnEnter(). Going on to a level doesn't count as an exit.
    if (next == GameState::Design) feature.Reports().ReportEvent("exit_event_merge");
    events.Clear();
    game.ui.Screens->Hide();
    game.ui.Tutorials->Hide();
    // Comes after StoreBoard(), which needs the board, and after the screen that shows it has been
    // hidden.
    Discard();
    return {};
}

void MergeStateSwitcher::Discard() {
    // Entering can fail before the board is made, so there may be none to destroy. It goes before
    // the sounds and the host that it was given.
    if (merge) merge->Object().DestroyNow();
    merge = nullptr;
    // A trial lasts for one visit; the next one starts from the save again.
    trial.reset();
    sounds.reset();
    host.reset();
}

} // namespace Dodi
