/*
 * Starts, continues, closes and pays passes, and connects them to the shop, the rewards, the home
 * screen and the notifications. TryStartOrContinue() takes up the newest saved pass that is not
 * disposed, or else starts the one that is due. From then on `pass` refers to a record in
 * `save.BattlePasses`, so it must be reset before that list grows or is replaced.
 * CheckEventDates() turns the dates into `Closed`. A closed pass stays loaded until ShowEnd() has
 * had it paid by DisposeFinishedBattlePass(), after which the next one can begin.
 */
#include "features/battlepass/BattlePassFeatureController.h"

#include "app/analytics/Analytics.h"
#include "app/economy/Amounts.h"
#include "app/economy/LivesManager.h"
#include "app/economy/RewardEnroller.h"
#include "app/notifications/PushNotifications.h"
#include "app/shop/Shop.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Find.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/PartOf.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "features/battlepass/BattlePassSkins.h"
#include "features/battlepass/BattlePassWindows.h"
#include "features/battlepass/PassReports.h"
#include "features/battlepass/PassSale.h"
#include "features/common/AlikeRewards.h"
#include "features/common/AskWindow.h"
#include "features/common/CupStartWindow.h"
#include "features/goldenticket/GoldenTicket.h"
#include "meta/MainManager.h"
#include "meta/home/Home.h"
#include "meta/home/LevelStart.h"
#include "meta/screens/NoticeWindow.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/states/GameStateManager.h"
#include "ui/widgets/TimeStringBuilder.h"

#include <algorithm>
#include <limits>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;

/// The golden pass is a reward, so that the store can deliver it later if something interrupts the purchase. If it is
/// paid late, it goes to the next pass that is not golden.
BattlePassFeatureController::BattlePassFeatureController(MainManager& game, const BattlePassFeatureConfig& config)
    : EventFeature("BattlePassFeatureController", game, config),
      Screen(game, {.screen = "BattlePassScreen",
                    .pass = [this] { return Pass(); },
                    .look = [this] { return ScreenLook(); },
                    .sell = [this] { return golden.Offer("BattlePassScreen", [](bool) {}); },
                    .save = [this] { MarkForSaving(); },
                    .opened = [this] { Entrance.MarkStageSeen(); },
                    .closed = [this](bool) { RefreshWidget(); }}) {
    button.WidgetConfig = &config.Data.MetaWidgetConfig;
    events += button.OnUnlockStateChanged.Subscribe([this](IUnlockable::UnlockState state) {
        if (state == IUnlockable::UnlockState::Unlocked) button.IsRecentlyUnlocked = true;
        if (state != IUnlockable::UnlockState::None) return;
        // `pass` is tested first, because HasShownMetaTutorial() logs an error without one.
        if (pass && HasShownMetaTutorial()) button.IsRecentlyUnlocked = false; // the player knows the pass
        RefreshWidget();
    });
    // The first function grants the golden pass, the second tells whether there is a pass that can
    // take it. It tries to load one first, since `pass` may still be empty when the question
    // comes.
    game.rewards.AddType(
        GoldenPass::RewardType, [this](const RewardInfo&, auto&&...) { golden.Activate(); },
        [this](const RewardInfo&) {
            TryStartOrContinue();
            return pass && !pass->Save.IsPremiumActive;
        });
    // The current pass goes first, then the first one in the config with this product id. So a
    // purchase still finds its item when another pass is running. Ids that belong to no pass give
    // nullopt.
    events += game.shop.purchases.AddSeller(FeatureName(), [this](const std::string& id) -> std::optional<ShopItem> {
        TryStartOrContinue();
        if (pass && pass->Config.InAppId == id) return golden.Item(pass->Config);
        const auto* sold = Base::FindBy(this->config.Data.BattlePassConfigs, id, &BattlePassEventConfig::InAppId);
        return sold ? std::optional(golden.Item(*sold)) : std::nullopt;
    });
    const auto reloadPass = [this] { // another save was loaded
        // The old pass refers to a record of the earlier save, and TryStartOrContinue() returns at
        // once while a pass is set, so the reset comes first.
        pass.reset();
        TryStartOrContinue();
        Screen.CloseScreen();
    };
    events += game.storage.StorageLoaded.Subscribe([=](const std::string&) { reloadPass(); });
    events += game.storage.StorageDeleted.Subscribe(reloadPass);
}

// --- on and off

bool BattlePassFeatureController::IsAnnounced() const {
    // Only a player without any saved pass sees an announcement, and only if a pass is due today.
    // RefreshWidget() relies on the second condition.
    return EventFeature::IsAnnounced() && save.BattlePasses.empty() && config.GetConfigForDate(game.now());
}

// A loaded pass keeps the feature active, so that it can still be finished and paid when the usual
// conditions no longer hold.
bool BattlePassFeatureController::IsNeedToBeActive() const { return pass || EventFeature::IsNeedToBeActive(); }

void BattlePassFeatureController::Begin() {
    for (const auto& skin : config.SkinAtlasRefData) Assets.AddSpriteAtlasRefs(skin.spriteAtlasRefs);
}

void BattlePassFeatureController::End() {
    // The running routine uses `pass`, so it stops before the pass goes. The record in the save is
    // not disposed here, and TryStartOrContinue() can take it up again later.
    playing.Stop();
    Screen.CloseScreen();
    passEvents = {};
    pass.reset();
    EventFeature::End();
    game.bank.RefreshItems();
}

std::vector<std::string> BattlePassFeatureController::Windows() const {
    return {"BattlePassBuyPremiumLastChance",
            "BattlePassBuyPremiumRewardsWindow",
            "BattlePassBuyPremiumWindow",
            "BattlePassClaimAllRewardsWindow",
            "BattlePassEndedWindow",
            "BattlePassInstructionWindow",
            "BattlePassPremiumActivateWindow",
            "BattlePassRewardWindow",
            "BattlePassStartWindow"};
}

std::function<std::string()> BattlePassFeatureController::TimeLeft() const {
    // `pass` is read at each call, not captured, so the text follows a change of pass and is empty
    // without one.
    return lifetime.Guard([this]() -> std::string {
        if (!pass) return "";
        return GetTimeString(pass->Save.EndDate - game.now(),
                             {.atEnd = Engine::Translate("battlepass.common.completed")});
    });
}

// --- passes

/// A pass that is missing in the config waits until the config has it again: the player may have paid for it.
void BattlePassFeatureController::TryStartOrContinue() {
    if (pass || !GameFeature::IsNeedToBeActive()) return;
    // StartNewBattlePass() appends, so this goes from the newest record to the oldest. An older
    // unpaid pass gets its turn once the newer ones are disposed.
    for (auto savedPass = save.BattlePasses.rbegin(); savedPass != save.BattlePasses.rend(); ++savedPass) {
        if (savedPass->Disposed) continue;
        if (const auto* passConfig = config.Find(*savedPass)) return Run(*passConfig, *savedPass);
        Engine::Log::Error(Base::Format("Config {0} for saved BP not found", savedPass->ConfigId));
    }
    StartDueEvent();
}

bool BattlePassFeatureController::StartDueEvent() {
    if (pass || !GameFeature::IsNeedToBeActive()) return false;
    const DateTime now = game.now();
    const BattlePassEventConfig* due = config.GetConfigForDate(now);
    if (!due) return false;
    // The key has just the year and the month: an id "spring_3" that starts in 2030 gives
    // "2030_3". A pass that was renamed during its month therefore finds its old record, and the
    // player does not get a second pass.
    const std::string key = BattlePassSave::KeyOf(due->Id(now), now);
    const auto savedPass =
        std::ranges::find(save.BattlePasses.rbegin(), save.BattlePasses.rend(), key, &BattlePassSave::Key);
    const bool isNew = savedPass == save.BattlePasses.rend();
    if (!isNew && now < savedPass->EndDate) { // ended and paid too early: the clock was wrong
        savedPass->Disposed = false;
        // If the bank was already paid, it opens again from 0, or the same coins would be paid
        // twice. Claimed marks of the levels stay as they are.
        if (std::exchange(savedPass->BankClaimed, false)) savedPass->BankGold = savedPass->LastPresentedBankKeys = 0;
        Run(*due, *savedPass);
        // A pass is closed before it is disposed. This opens it again, and gives the owner of a
        // golden pass the bonuses back. It needs the pass that Run() has just set.
        CheckEventDates();
    } else if (isNew || CheatActivated()) {
        StartNewBattlePass(*due);
    } else if (std::exchange(refusedKey, key) != key) {
        Engine::Log::Warning("Try run pass in same month " + key.substr(key.rfind('_') + 1));
    }
    return pass.has_value();
}

void BattlePassFeatureController::Run(const BattlePassEventConfig& passConfig, BattlePassSave& passSave) {
    // The id changes when the config for this month got another name. The save takes over the new
    // id, while the dates and the progress stay.
    if (const std::string id = passConfig.Id(passSave.StartDate); id != passSave.ConfigId) {
        Engine::Log::Warning(
            Base::Format("Config {0} not found. Used month config #{1}", passSave.ConfigId, passConfig.MonthNumber));
        passSave.ConfigId = id;
        MarkForSaving();
    }
    pass.emplace(passConfig, passSave);
    // Whoever has finished a step of the tutorial on the screen has already found the button and
    // needs no hand. This uses the skin of the pass, so it comes after emplace().
    if (passSave.LastCompletedTutorialStep != 0) MarkTutorialCompleted(); // older saves may lack this mark
    BattlePassSkinChangerManager::Instance().ApplySkin(passConfig.SkinId);
    Entrance.Forget();
    passEvents = {};
    passEvents += pass->StageCompleted.Subscribe([this] { SendAnalytics("event_pass_stage"); });
    if (config.UseMainScreenPrewarm) Screen.PrewarmScreenAsync();
}

void BattlePassFeatureController::StartNewBattlePass(const BattlePassEventConfig& passConfig) {
    int lastInstance = 0;
    // One more than the highest number so far: saved passes 1, 2 and 4 lead to 5, and an empty
    // list leads to 1.
    for (auto& old : save.BattlePasses) lastInstance = std::max(lastInstance, old.InstanceId);
    const DateTime now = game.now();
    // Adding a record can move the others in memory, so no pass may be loaded here;
    // StartDueEvent() checks that. `StartDate` is the moment the player begins, but the end comes
    // from the config, so a late start leaves less time.
    save.BattlePasses.push_back({.ConfigId = passConfig.Id(now),
                                 .InstanceId = lastInstance + 1,
                                 .StartDate = now,
                                 .EndDate = passConfig.When(now).End,
                                 .LevelProgress = {}});
    Run(passConfig, save.BattlePasses.back());
    // `|=` keeps a mark that the unlock event has already set.
    button.IsRecentlyUnlocked |= button.IsUnlocking();
    MarkForSaving();
    SendAnalytics("event_pass_start");
    golden.RemoveProfileBonuses(); // of an earlier pass
    game.bank.RefreshItems();
}

// Brings `Closed` in line with the clock, in both directions, and returns true if it changed.
// Bonuses and the shop follow at the same time.
bool BattlePassFeatureController::CheckEventDates() {
    if (!pass) return false;
    BattlePassSave& passSave = pass->Save;
    // The earlier of both starts counts. If a player began on the 10th, the window starts on the
    // 1st and the clock goes back to the 5th, the pass stays open.
    const DateTime start = std::min(passSave.StartDate, pass->Config.When(passSave.StartDate).Start), now = game.now();
    const bool isOpen = start <= now && now <= passSave.EndDate;
    // Open and not closed, or over and closed: the save already agrees with the clock. Equal
    // values mean that it has to change.
    if (isOpen != passSave.Closed) return false;
    passSave.Closed = !isOpen;
    // Bonuses are removed before they are applied, so that they cannot add up.
    golden.RemoveProfileBonuses();
    if (isOpen && passSave.IsPremiumActive) golden.ApplyProfileBonuses();
    MarkForSaving();
    game.bank.RefreshItems();
    return true;
}

/// Another save may have brought a pass that is still open. It is not paid.
std::vector<RewardInfo> BattlePassFeatureController::DisposeFinishedBattlePass() {
    if (!pass) return {};
    if (!pass->Save.Closed) {
        Engine::Log::Error(Base::Format("Try get unclaimed rewards for not completed pass {0}", pass->Save.InstanceId));
        return {};
    }
    // The bank is claimed first, so that its coins are not among the other rewards and can be
    // applied under a source name of their own.
    const auto bankCoins = pass->ClaimBank();
    auto unclaimed = pass->ClaimAllRewardsAndBank();
    game.rewards.ApplyRewards(unclaimed, "BattlePass", false);
    game.rewards.ApplyRewards(bankCoins, "BattlePassBank", false);
    // Everything has been applied by now. From here on the list is only for display, so callers
    // must not grant it again, and the coins may join it only after ApplyRewards().
    std::erase_if(unclaimed, &RewardInfo::IsEventReward); // events show their rewards themselves
    AddAlike(unclaimed, bankCoins);
    // This needs the pass and its save, so it comes before the reset below.
    SendAnalytics("event_pass_finish", {{"pass_finalscore", pass->TotalKeysProgress()}});
    pass->Save.Disposed = true;
    passEvents = {};
    pass.reset();
    MarkForSaving();
    game.bank.RefreshItems();
    return unclaimed;
}

void BattlePassFeatureController::SendAnalytics(const char* name,
                                                std::initializer_list<Engine::Json::Member> extraValues) const {
    // Dereferences `pass` without a check, so callers need a loaded pass.
    SendPassAnalytics(game, *pass, name, extraValues);
}

// --- levels

void BattlePassFeatureController::CompleteMatch3(bool isWin, int pointsFactor) {
    // The time may have run out during the match. The pass is then closed first, and the win
    // brings no keys.
    CheckEventDates();
    if (!isWin || !pass || pass->Save.Closed) return;
    SendAnalytics("event_pass_score", {{"pass_score", pointsFactor}});
    // With a full bank no key counts, and then none are handed to the button to show.
    if (pass->AddScore(pointsFactor)) Entrance.SetPoints(pointsFactor);
    MarkForSaving();
}

std::shared_ptr<Engine::Sprite> BattlePassFeatureController::CollectionItemIcon() const {
    return pass ? PassPicture(pass->Config.SkinId, config.Data.FlyingChipPrefab) : nullptr;
}

// --- at home

/// Before the first pass, the locked button has the skin of the coming one.
std::string BattlePassFeatureController::SkinId() const {
    const auto* due = pass ? &pass->Config : config.GetConfigForDate(game.now());
    return due ? due->SkinId : "";
}

/// Players who are at home at midnight see their pass close, and the next one begin.
void BattlePassFeatureController::Update() {
    if (!updates.TakeTurn(game.now())) return;
    // Nothing changes during a match; CompleteMatch3() checks the dates at its end.
    if (game.states.State() == GameState::Match3) return;
    // A pass that closes here stays in `pass`, so StartDueEvent() does not replace it. The next
    // one begins after ShowEnd() has paid the old one.
    if (CheckEventDates() || (!pass && game.CurrentHome && StartDueEvent())) RefreshWidget();
}

void BattlePassFeatureController::EnterMeta(GameState) {
    golden.OnEnterHome();
    // The order matters: a saved pass is loaded, then checked against the clock, and the skin and
    // the button follow from the result. ApplySkin() is needed for the case without a pass, since
    // Run() sets the skin only when there is one.
    TryStartOrContinue();
    CheckEventDates();
    BattlePassSkinChangerManager::Instance().ApplySkin(SkinId());
    RefreshWidget();
}

void BattlePassFeatureController::RefreshWidget() {
    using enum EventButton::Look;
    if (pass) return Entrance.Show(TimeLeft());
    if (!button.Show(IsAnnounced() ? Locked : Hidden, TimeLeft(), 0)) return;
    // IsAnnounced() has found a config for today if the button is locked, so the pointer is not
    // null. With goals 0 and 5 for the first levels, the bar shows 0 of 5.
    for (const auto& level : config.GetConfigForDate(game.now())->Levels)
        if (level.Goal > 0) return button->Bar().Show(0, level.Goal); // the first level is free
}

void BattlePassFeatureController::ButtonPressed() {
    // The mark lasts until the first press.
    if (std::exchange(button.IsRecentlyUnlocked, false)) RefreshWidget();
    CheckEventDates();
    // The screen opens directly if the player has seen the start window, or is just discovering
    // the pass. In other cases Open() shows the start or the end first.
    const bool isKnown = pass && !pass->Save.Closed && (pass->Save.IsStartWindowShown || !HasShownMetaTutorial());
    // ShowPassWindows() waits for this press. If the month has ended meanwhile, it also shows that.
    const bool isHandFollowed = pass && !HasShownMetaTutorial() && playing.IsRunning();
    if (isKnown)
        Screen.ShowScreen();
    else if (!isHandFollowed)
        Open();
    // This comes last. The conditions above read the same mark, and setting it lets
    // PointUntilOpened() go on, which then has to find the screen already opened.
    if (pass && !HasShownMetaTutorial()) MarkTutorialCompleted(); // the player has found the pass
}

void BattlePassFeatureController::PlayEndLevelAnimation(Engine::Completion<> done) {
    if (!HasEndLevelAnimation()) return done();
    button.Play([this] { return PlayPoints(); }, std::move(done));
}

Engine::Routine BattlePassFeatureController::PlayPoints() {
    co_await Entrance.ReceivePoints(CollectionItemIcon());
    // The button is refreshed after the points have arrived, so it does not show the new state too
    // early.
    RefreshWidget();
}

bool BattlePassFeatureController::IsNeedLockInputBeforeShowChain() const {
    if (!pass) return button.IsCanBeLocked() && !button.IsUnlocking();
    const BattlePassSave& passSave = pass->Save;
    // One of these is true when ShowPassWindows() has a start, an end or a congratulation to show.
    return !passSave.IsStartWindowShown || passSave.Closed ||
           (passSave.IsPremiumActive && !passSave.IsPremiumActivateWindowShown);
}

void BattlePassFeatureController::Show(GameState, Engine::Completion<Shown> done) {
    CheckEventDates();
    // IsNew() dereferences `pass`, so the test for null stands first. IsNew() adds the case that
    // only the hand is still to be shown.
    if (!pass || !(IsNew() || IsNeedLockInputBeforeShowChain())) return done(Shown::Nothing);
    Open(std::move(done));
}

void BattlePassFeatureController::Open(Engine::Completion<Shown> done) {
    playing.Start([this, done] { return ShowPassWindows(done); });
}

/// Shows what is new about the pass, or how it has ended and then what the next one is about.
Engine::Routine BattlePassFeatureController::ShowPassWindows(Engine::Completion<Shown> done) {
    // The pass can be reset during each wait below, for example by End() or when another save is
    // loaded. That is why `pass` is tested again after them.
    const bool isNewPass = pass && IsNew();
    // This goes before the end of the pass: an owner is congratulated first, and the end waits for
    // a later call.
    if (!isNewPass && pass && pass->Save.IsPremiumActive && !pass->Save.IsPremiumActivateWindowShown) {
        co_await Engine::Ask<>([this](auto callback) { golden.Congratulate(callback); }); // bought elsewhere
        if (pass) co_await Engine::Ask<>([this](auto callback) { golden.ShowBox(callback); });
        co_return done(Shown::Something);
    }
    if (!isNewPass && pass && pass->Save.Closed) {
        co_await ShowEnd();
        // ShowEnd() may have started the next pass. If that one is new, the routine goes on and
        // presents it.
        if (!pass || !IsNew()) co_return done(Shown::Something);
    }
    // For the first pass of each skin, a hand points at the button instead of a start window.
    const bool isUndiscovered = pass && button && !HasShownMetaTutorial();
    // Set before the wait, so the start counts as shown even if the player leaves. A hand that was
    // not followed still comes back, because IsNew() also looks at the mark of the skin.
    if (pass) pass->Save.IsStartWindowShown = true;
    MarkForSaving();
    if (isUndiscovered) {
        co_await PointUntilOpened();
        if (game.states.State() != GameState::Design) co_return done(Shown::EndsTheChain);
        if (!pass || !pass->Save.Closed) co_return done(Shown::Something);
        // `done` is handed on, and this call returns without using it, so that it is called once.
        co_await ShowPassWindows(done); // of its end, and then of the next pass
        co_return;
    }
    const bool wantsToPlay = co_await ShowStartWindow();
    if (pass) { // both answers open the screen, and no other window replaces it
        done(Shown::EndsTheChain);
        Screen.ShowScreen();
    } else if (wantsToPlay) {
        LeaveForLevel(game, done);
    } else {
        done(Shown::Something);
    }
}

// Needs a pass. The button is tested because the hand has nothing to point at without it.
bool BattlePassFeatureController::IsNew() const {
    return !pass->Save.Closed && (!pass->Save.IsStartWindowShown || (button && !HasShownMetaTutorial()));
}

/// Until the player has found the pass, it comes right after the golden ticket.
int BattlePassFeatureController::GetPriority() const {
    if (!pass) return std::numeric_limits<int>::min();
    const auto* ticket = GoldenTicketEnableRemoteConfig::Instance();
    const bool isUndiscovered = ticket && !pass->Save.Closed && !HasShownMetaTutorial();
    // A ticket priority of 50 gives 49 here. Without a config for the ticket, the priority of the
    // pass itself counts.
    return isUndiscovered ? AddLimited(ticket->showPriority, -1) : config.ShowPriority;
}

bool BattlePassFeatureController::HasShownMetaTutorial() const {
    if (!pass) {
        Engine::Log::Error("Have not active BP");
        return false;
    }
    // The first question about a skin adds an entry with `false`, and only then is there something
    // to save.
    const auto [entry, isNew] = save.MetaWidgetTutorialShownBySkin.try_emplace(pass->Config.SkinId, false);
    if (isNew) MarkForSaving();
    return entry->second;
}

void BattlePassFeatureController::MarkTutorialCompleted() {
    // The mark belongs to the skin, not to the pass: a later pass with the same skin shows no
    // hand, one with a new skin does.
    save.MetaWidgetTutorialShownBySkin[pass->Config.SkinId] = true;
    MarkForSaving();
}

/// Ends when the player has opened the pass and is back, or has left home.
Engine::Routine BattlePassFeatureController::PointUntilOpened() {
    const auto isAtHome = [this] { return pass && button.Get() && game.states.State() == GameState::Design; };
    game.ui.Windows->HideAll();
    if (game.ui.Tabs->Served() != HomeScreen(game)) game.ui.Tabs->ShowTab("MetaScreen", true); // shows the button
    button.Point({.text = "battlepass.point", .amount = Engine::Translate(pass->Config.NameKey)});
    // ButtonPressed() ends this wait by setting the mark. Leaving home or losing the pass or the
    // button ends it as well, so the routine cannot hang.
    co_await Engine::Until([&] { return !isAtHome() || HasShownMetaTutorial(); });
    button.StopPointing();
    const auto isPassOpen = [this] { return golden.IsSelling() || game.ui.Windows->IsInQueue("BattlePassScreen"); };
    // The second wait keeps the caller from going on while the screen or the offer is still open.
    co_await Engine::Until([&] { return !isAtHome() || !isPassOpen(); });
}

/// "{0}" is replaced by the name of the pass.
std::string BattlePassFeatureController::Text(const char* term) const {
    return Base::Format(Engine::Translate(term), Engine::Translate(pass->Config.NameKey));
}

Engine::Ask<> BattlePassFeatureController::ShowStartWindow() {
    return AskWindow<CupStartWindow>("BattlePassStartWindow", [this](CupStartWindow& window, auto accept) {
        // Without a pass, the window names the level that unlocks the feature.
        const int unlockLevel = pass ? 0 : config.StartEventTriggerData.Match3LevelIndex;
        window.Show(TimeLeft(), unlockLevel, {}, pass ? Text("battlepass.start.text") : "");
        if (const auto* passConfig = pass ? &pass->Config : config.GetConfigForDate(game.now()))
            Engine::PartOf<Engine::Text>(window.Object(), "title").SetText(Engine::Translate(passConfig->NameKey));
        return window.PlayPressed.Subscribe(accept);
    });
}

/// Offers the golden pass a last time, and pays all unclaimed rewards.
Engine::Routine BattlePassFeatureController::ShowEnd() {
    // After a long absence, the pass of the following month is over, too.
    const auto* nextConfig = config.GetConfigForDate(std::max(game.now(), pass->Save.StartDate.AddMonths(1)));
    const char* const term = pass->Save.IsPremiumActive ? "battlepass.ended.golden.text" : "battlepass.ended.text";
    // The texts are built before the first wait, while the pass is surely there. If no next pass
    // is known, its place takes the name of the old one.
    const std::string text = Base::Format(Engine::Translate(term), Engine::Translate(pass->Config.NameKey),
                                          Engine::Translate((nextConfig ? *nextConfig : pass->Config).NameKey));
    co_await Engine::Ask<bool>(
        [&](auto respond) { NoticeWindow::Open(game.ui, "BattlePassEndedWindow", {.text = text, .answer = respond}); });
    constexpr bool isLastChance = true;
    // The offer has to come before the payment: once the pass is golden, the golden rewards of
    // completed levels can be claimed and are paid with the rest.
    if (pass && pass->HasWonAnything())
        co_await Engine::Ask<bool>([this](auto respond) { golden.Offer("MetaScreen", respond, 0, isLastChance); });
    // DisposeFinishedBattlePass() resets the pass, so the name is copied first.
    const std::string name = pass ? pass->Config.NameKey : "";
    PaidRewards unclaimed{
        .titleTerm = name, .rewards = DisposeFinishedBattlePass(), .window = "BattlePassClaimAllRewardsWindow"};
    co_await RewardsWindow::Taken(game, std::move(unclaimed));
    // `pass` is empty now, so the next one can start. ShowPassWindows() looks for it right after
    // this.
    TryStartOrContinue();
    RefreshWidget();
}

/// The golden pass raises the limit of lives.
BattlePassScreen::ScreenContent BattlePassFeatureController::ScreenLook() const {
    // The limit that a golden pass gives: for owners it is already part of MaxLivesCount(), for
    // others the bonus is added. With a limit of 5 and a bonus of 3, both see 8.
    const int lives = game.lives.MaxLivesCount() + (pass->Save.IsPremiumActive ? 0 : pass->Config.LivesLimitBonus);
    return {TimeLeft(), "ui/Heart", pass->Config.HasBuyPremiumBonus ? std::to_string(lives) : ""};
}

// --- while the player is away

void BattlePassFeatureController::RegisterPushNotifications() {
    const DateTime now = game.now();
    const auto* due = config.GetConfigForDate(now);
    if (!due) return;
    const auto& texts = due->PushNotifications;
    const auto schedule = [&](const auto& push, DateTime fire) {
        // Times that have passed are left out, so the push about the end is not registered during
        // the last two days.
        if (fire > now) game.notifications.RegisterTerms(push.NotificationKey, push.TitleKey, push.TextKey, fire);
    };
    // Midnight of the player's own time zone, converted to UTC. Counting from day 1 gives the
    // first of the next month on any day: 31 January leads to 1 February, and December to January
    // of the next year.
    schedule(texts.EventStartedPush,
             DateTime(now.Year(), now.Month(), 1).AddMonths(1).As(Base::DateKind::Local).ToUtc());
    if (pass && pass->HasUnclaimedRewards()) schedule(texts.ClaimRewardsPush, now + TimeSpan::FromHours(6));
    schedule(texts.EventEndedPush, due->When(now).End - TimeSpan::FromHours(48));
}

} // namespace Dodi
