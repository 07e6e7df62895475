#include "features/battlepass/BattlePassFeatureController.h"

#include "app/storage/CommonStorage.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Languages.h"
#include "engine/time/Clock.h"
#include "features/battlepass/BattlePassScreen.h"
#include "features/battlepass/BattlePassSkins.h"
#include "features/battlepass/BattlePassWindows.h"
#include "features/cups/CupStartWindow.h"
#include "meta/MainManager.h"
#include "meta/home/Home.h"
#include "meta/screens/NoticeWindow.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/widgets/TimeStringBuilder.h"

#include <algorithm>

namespace Dodi {

using Base::DateTime;
using Base::TimeSpan;
using Engine::App;

static const std::string PremiumReason = "BattlePpassPremium";

/// The golden pass is a reward like others, so that the store delivers it whatever happens in between. Paid late, it
/// goes to the next pass that is not golden.
BattlePassFeatureController::BattlePassFeatureController(MainManager& game, const BattlePassFeatureConfig& config)
    : FeatureController("BattlePassFeatureController", config), game(game), config(config),
      save(game.storage.GetOrCreateItem<BattlePassFeatureSave>()) {
    game.rewards.AddType(
        PremiumReward, [this](const RewardInfo&, auto&&...) { ApplyPassBonuses(); },
        [this](const RewardInfo&) {
            TryStartOrContinue();
            return pass && !pass->Save.IsPremiumActive;
        });
    events += game.shop.purchases.AddSeller([this](const std::string& id) -> std::optional<ShopItem> {
        TryStartOrContinue();
        if (pass && pass->Config.InAppId == id) return Premium(pass->Config);
        const auto& all = this->config.Data.BattlePassConfigs;
        const auto own = std::ranges::find(all, id, &BattlePassEventConfig::InAppId);
        return own == all.end() ? std::nullopt : std::optional(Premium(*own));
    });
    const auto takeRecords = [this] { // they are others now
        if (BaseFrame* screen = this->game.ui.FindActiveFrame("BattlePassScreen"))
            this->game.ui.HideActiveFrame(*screen);
        pass.reset();
        TryStartOrContinue();
    };
    events += game.storage.StorageLoaded.Subscribe([=](const std::string&) { takeRecords(); });
    events += game.storage.StorageDeleted.Subscribe(takeRecords);
}

// --- on and off

bool BattlePassFeatureController::IsAnnounced() const {
    return !IsAvailableByLevel() && !CheatActivated() && save.BattlePasses.empty() &&
           game.progress.CurrentMatch3LevelIndex() >= config.UnlockTriggerData.Match3LevelIndex &&
           config.GetConfigForDate(game.now());
}

bool BattlePassFeatureController::IsNeedToBeActive() const {
    return pass || IsAvailableByLevel() || IsAnnounced() || CheatActivated();
}

void BattlePassFeatureController::Activate(Outcome done) {
    TryStartOrContinue();
    done(IsNeedToBeActive());
}

void BattlePassFeatureController::Deactivate(Outcome done, bool isForced) {
    const bool isOff = isForced || !IsNeedToBeActive();
    if (isOff) button.Close();
    done(isOff);
}

std::function<std::string()> BattlePassFeatureController::TimeLeft() const {
    return [this, isStillThere = std::weak_ptr(isThere)]() -> std::string {
        if (isStillThere.expired() || !pass) return "";
        const std::string time = GetTimeString(pass->Save.EndDate - game.now());
        return time.empty() ? Engine::Translate("battlepass.common.completed") : time;
    };
}

// --- passes

/// One that the configs don't know now waits for configs that do: the player may have paid for it.
void BattlePassFeatureController::TryStartOrContinue() {
    if (pass || (!IsAvailableByLevel() && !CheatActivated())) return;
    const auto& all = config.Data.BattlePassConfigs;
    for (auto last = save.BattlePasses.rbegin(); last != save.BattlePasses.rend(); ++last) {
        if (last->Disposed) continue;
        const auto found = std::ranges::find_if(
            all, [&](auto& one) { return !one.Levels.empty() && one.Id(last->StartDate) == last->ConfigId; });
        const auto* own = found != all.end() ? &*found : config.GetConfigForDate(last->StartDate); // it may be renamed
        if (own) {
            last->ConfigId = own->Id(last->StartDate);
            return Run(*own, *last);
        }
        Engine::Log::Error(Base::Format("Config {0} for saved BP not found", last->ConfigId));
    }
    const DateTime now = game.now();
    const BattlePassEventConfig* due = config.GetConfigForDate(now);
    const bool hasHadIt =
        std::ranges::any_of(save.BattlePasses, [now](auto& old) { // whatever its end is said to be now
            return old.Disposed && old.StartDate.Year() == now.Year() && old.StartDate.Month() == now.Month();
        });
    if (due && !hasHadIt) StartNewBattlePass(*due);
}

void BattlePassFeatureController::Run(const BattlePassEventConfig& passConfig, BattlePassSave& passSave) {
    pass.emplace(passConfig, passSave);
    BattlePassSkinChangerManager::Instance().ApplySkin(passConfig.SkinId);
    shownLevel = pass->ActualLevel();
    gained = 0;
    passEvents = {};
    passEvents += pass->StageCompleted.Subscribe([this] { Tell("event_pass_stage"); });
}

void BattlePassFeatureController::StartNewBattlePass(const BattlePassEventConfig& passConfig) {
    int lastInstance = 0;
    for (auto& old : save.BattlePasses) lastInstance = std::max(lastInstance, old.InstanceId);
    const DateTime now = game.now();
    save.BattlePasses.push_back({.ConfigId = passConfig.Id(now),
                                 .InstanceId = lastInstance + 1,
                                 .StartDate = now,
                                 .EndDate = passConfig.When(now).End,
                                 .LevelProgress = {}});
    Run(passConfig, save.BattlePasses.back());
    Save();
    Tell("event_pass_start");
    RemovePassBonuses(); // of an earlier one
}

void BattlePassFeatureController::CheckEventDates() {
    if (!pass || pass->Save.Closed || game.now() <= pass->Save.EndDate) return;
    RemovePassBonuses();
    pass->Save.Closed = true;
    Save();
}

std::vector<RewardInfo> BattlePassFeatureController::DisposeFinishedBattlePass() {
    auto left = pass->ClaimAllRewardsAndBank();
    Tell("event_pass_finish", {{"pass_finalscore", pass->TotalKeysProgress()}});
    pass->Save.Disposed = true;
    passEvents = {};
    pass.reset();
    Save();
    return left;
}

void BattlePassFeatureController::ApplyPassBonuses() {
    if (!pass || pass->Save.IsPremiumActive) return;
    pass->ActivatePremium();
    if (!isBuying) TellPurchase("MetaScreen"); // the store has been late
    game.lives.SetNewMaxLives(game.lives.MaxLivesCount() + pass->Config.LivesLimitBonus, PremiumReason);
    game.lives.RefillLivesCount();
    CommonSavedData::SetProfileFrame("avatar_frame_violet");
    CommonSavedData::SetProfileNameColor("gold_name");
    Save();
}

void BattlePassFeatureController::RemovePassBonuses() const {
    game.lives.RemoveMaxLives(PremiumReason);
    CommonSavedData::SetProfileFrame("");
    CommonSavedData::SetProfileNameColor("");
}

void BattlePassFeatureController::Save() const { game.storage.MarkForSaving<BattlePassFeatureSave>(); }

void BattlePassFeatureController::TellPurchase(const char* fromScreen) const {
    Tell("event_pass_purchase", {{"from_screen", fromScreen},
                                 {"offer_id", Base::Format("{0}_{1}", pass->Save.ConfigId, pass->Save.InstanceId)}});
}

void BattlePassFeatureController::Tell(const char* name, std::initializer_list<Engine::Json::Member> more) const {
    TellOfPass(game, *pass, name, more);
}

void TellOfPass(MainManager& game, const BattlePassController& pass, const char* name,
                std::initializer_list<Engine::Json::Member> more) {
    Engine::Json json = game.analytics.Begin();
    json.Append("pass_id", pass.Save.InstanceId);
    json.Append("pass_stage", pass.Stage());
    json.Append("pass_bankbalance", pass.Save.BankGold);
    json.Append("pass_status", pass.Save.IsPremiumActive);
    for (auto& [key, value] : more) json.Append(key, value);
    game.analytics.SendEvent(name, json);
}

void BattlePassFeatureController::CompleteMatch3(bool isWin, int levelDifficulty) {
    CheckEventDates();
    if (!isWin || !pass || pass->Save.Closed) return;
    const int points = levelDifficulty * game.multiplier.MultiplierFactor();
    Tell("event_pass_score", {{"pass_score", points}});
    pass->AddScore(points);
    gained += points;
    Save();
}

std::shared_ptr<Engine::Sprite> BattlePassFeatureController::CollectionItemIcon() const {
    return pass ? BattlePassSkinChangerManager::Instance().Picture("Key") : nullptr;
}

// --- at home

/// Who sits at home at midnight sees his pass close.
void BattlePassFeatureController::Update() {
    if (App().clock.UnscaledNow() < nextUpdate) return;
    nextUpdate = App().clock.UnscaledNow() + 0.5;
    const bool isDue = pass && !pass->Save.Closed && game.now() > pass->Save.EndDate;
    if (!isDue || game.states.State() == GameState::Match3) return;
    CheckEventDates();
    RefreshWidget();
}

void BattlePassFeatureController::EnterMeta(GameState) {
    goingOn.Disconnect(); // with the level
    TryStartOrContinue();
    CheckEventDates();
    RefreshWidget();
}

void BattlePassFeatureController::RefreshWidget() {
    using enum EventButton::Look;
    const int unclaimed = pass ? pass->AvailableUnclaimedRewardAmount() : 0;
    const auto look = unclaimed > 0 ? Claim : pass ? Counting : IsAnnounced() ? Locked : Hidden;
    if (!button.Show(look, TimeLeft(), unclaimed)) return;
    if (!pass) {
        for (const auto& level : config.GetConfigForDate(game.now())->Levels)
            if (level.Goal > 0) return button->SetProgress(0, level.Goal); // the first one costs nothing
        return;
    }
    if (gained > 0) return; // it still shows what was before
    shownLevel = pass->ActualLevel();
    if (pass->AllLevelsCompleted())
        button->SetProgress(pass->Save.BonusGoldProgress, pass->Config.PointsForBankGold);
    else
        button->SetProgress(pass->Progress(shownLevel), pass->Goal(shownLevel));
}

void BattlePassFeatureController::WidgetPressed() {
    if (!pass)
        ShowStartWindow();
    else if (CheckEventDates(); pass->Save.Closed)
        ShowEnd();
    else
        PointAtWidget(false), ShowScreen();
}

void BattlePassFeatureController::PlayEndLevelAnimation(Engine::Completion<> done) {
    if (gained == 0 || !pass || !button) return done();
    const auto answer = std::make_shared<Engine::Completion<>>(std::move(done));
    App().scenes.routines.Start(button.Get(), [this, answer] { return PlayPoints(std::move(*answer)); });
}

Engine::Routine BattlePassFeatureController::PlayPoints(Engine::Completion<> done) {
    const int points = std::exchange(gained, 0);
    co_await button->Receive(CollectionItemIcon(), points, game.multiplier.MultiplierFactor() > 1);
    for (; pass && shownLevel < pass->ActualLevel(); ++shownLevel) { // it may be settled meanwhile
        co_await button->FillTo(pass->Goal(shownLevel), pass->Goal(shownLevel));
        game.ui.SoundManager().Play("PassGoalCompleted");
        button->SetProgress(0, 1);
    }
    if (pass && !pass->AllLevelsCompleted())
        co_await button->FillTo(pass->Progress(shownLevel), pass->Goal(shownLevel));
    else if (pass)
        co_await button->FillTo(pass->Save.BonusGoldProgress, pass->Config.PointsForBankGold);
    RefreshWidget();
    done();
}

void BattlePassFeatureController::Show(GameState, Engine::Completion<Shown> done) {
    CheckEventDates();
    if (!pass) return done(Shown::Nothing);
    turn = std::move(done);
    if (IsNew()) {
        ShowNew();
    } else if (pass->Save.IsPremiumActive && !pass->Save.IsPremiumActivateWindowShown) { // bought somewhere else
        ShowCongratulation([this] { turn(Shown::Something); });
    } else if (pass->Save.Closed) {
        ShowEnd();
    } else {
        turn(Shown::Nothing);
    }
}

bool BattlePassFeatureController::IsNew() const {
    return !pass->Save.IsStartWindowShown || (button && !pass->Save.Closed && !HasShownMetaTutorial());
}

/// The first of its kind is not told of: a hand shows where it is.
void BattlePassFeatureController::ShowNew() {
    pass->Save.IsStartWindowShown = true;
    Save();
    if (!button || pass->Save.Closed || HasShownMetaTutorial()) return ShowStartWindow();
    PointAtWidget(true);
    turn(Shown::EndsTheChain);
}

void BattlePassFeatureController::PointAtWidget(bool isPointing) {
    button->Object().FindDescendant("Tutorial")->SetActive(isPointing);
    if (isPointing) return;
    save.MetaWidgetTutorialShownBySkin[pass->Config.SkinId] = true;
    Save();
}

/// "{0}" is the name of the pass.
std::string BattlePassFeatureController::Text(const char* term) const {
    const auto& languages = App().languages;
    return Base::Format(languages.GetLocalizedText(term), languages.GetLocalizedText(pass->Config.NameKey));
}

void BattlePassFeatureController::ShowStartWindow() {
    game.ui.Windows->Show("BattlePassStartWindow", [this](BaseFrame* frame) {
        auto* window = dynamic_cast<CupStartWindow*>(frame);
        if (!window) return turn(Shown::Nothing);
        const int unlockLevel = pass ? 0 : config.StartEventTriggerData.Match3LevelIndex;
        window->Show(TimeLeft(), unlockLevel, {}, pass ? Text("battlepass.start.text") : "");
        const auto goOn = [this] { // both ways lead to the pass, and nothing else pushes it away
            windowEvents.Clear();
            if (!pass) return turn(Shown::Something);
            turn(Shown::EndsTheChain);
            ShowScreen();
        };
        windowEvents.Clear();
        windowEvents += window->PlayPressed.Subscribe([this, goOn] {
            if (pass) return goOn();
            if (game.CurrentHome) game.CurrentHome->StartLevel();
        });
        windowEvents += window->OnHidden.Subscribe(goOn);
    });
}

void BattlePassFeatureController::ShowEnd() {
    const auto payRest = [this](bool) {
        PayAndShow(DisposeFinishedBattlePass(), "battlepass.ended", [this] {
            TryStartOrContinue();
            RefreshWidget();
            pass&& IsNew() ? ShowNew() : turn(Shown::Something);
        });
    };
    const auto* next = config.GetConfigForDate(pass->Save.StartDate.AddMonths(1));
    const auto text = [](const std::string& term) { return App().languages.GetLocalizedText(term); };
    NoticeWindow::Open(game.ui, "BattlePassEndedWindow",
                       {.text = Base::Format(text("battlepass.ended.text"), text(pass->Config.NameKey),
                                             text((next ? *next : pass->Config).NameKey)),
                        .answer = [=, this](bool) {
                            const bool hasKeys = pass->TotalKeysProgress() > 0; // else he misses nothing
                            hasKeys ? OfferPremium("MetaScreen", payRest) : payRest(false);
                        }});
}

// --- its screen

void BattlePassFeatureController::ShowScreen(bool isJustBought) {
    game.ui.Windows->Show("BattlePassScreen", [this, isJustBought](BaseFrame* frame) {
        auto* screen = dynamic_cast<BattlePassScreen*>(frame);
        if (!screen || !pass) return turn(Shown::Nothing);
        screen->OnClaim = [this](int level, auto track) { Claim(level, track); };
        screen->OnBuy = [this] { OfferPremium("BattlePassScreen", [this](bool isBought) { ShowScreen(isBought); }); };
        Fill(*screen);
        screen->Present(*pass, [this] { Save(); });
        if (isJustBought) screen->AnimatePremiumUnlocked();
        windowEvents.Clear();
        windowEvents += screen->OnHidden.Subscribe([this] {
            RefreshWidget();
            turn(Shown::Something);
        });
    });
}

void BattlePassFeatureController::Fill(BattlePassScreen& screen) {
    screen.Show(*pass, TimeLeft(), game.shop.store.GetPrice(pass->Config.InAppId));
}

void BattlePassFeatureController::Claim(int level, BattlePassController::Track track) {
    CheckEventDates();
    const auto rewards = pass->Claim(level, track);
    if (rewards.empty()) return;
    Tell("event_pass_stage_clame", {{"pass_reward", RewardsJson(rewards)}});
    game.rewards.ApplyRewards(rewards, "BattlePass", true);
    Save();
    game.storage.Flush();
    auto* screen = dynamic_cast<BattlePassScreen*>(game.ui.Windows->Served());
    if (!screen) return;
    Fill(*screen);
    screen->LetRise(level, track, rewards);
}

void BattlePassFeatureController::PayAndShow(std::vector<RewardInfo> rewards, const std::string& title,
                                             std::function<void()> done) {
    game.rewards.ApplyRewards(rewards, "BattlePass", false);
    Save();
    game.storage.Flush();
    RewardsWindow::Open(game, {title, std::move(rewards), ""}, std::move(done));
}

// --- while the player is away

void BattlePassFeatureController::RegisterPushNotifications() {
    if (!pass) return;
    const DateTime now = game.now(), end = pass->Save.EndDate;
    const auto remind = [&](const std::string& id, DateTime fire) {
        if (fire > now)
            game.notifications.RegisterTerms(id, id + ".title", id + ".text", fire.As(Base::DateKind::Utc).ToLocal());
    };
    const DateTime here = now.As(Base::DateKind::Utc).ToLocal(),
                   next = DateTime(here.Year(), here.Month(), 1).AddMonths(1);
    const std::string started = "push.battlepass.started";
    game.notifications.RegisterTerms(started, started + ".title", started + ".text", next.As(Base::DateKind::Local));
    if (pass->AvailableUnclaimedRewardAmount() > 0) remind("push.battlepass.claim", now + TimeSpan::FromHours(6));
    remind("push.battlepass.ended", end - TimeSpan::FromHours(48));
}

} // namespace Dodi
