#include "features/merge/MergeBoard.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"
#include "engine/time/Ask.h"
#include "features/merge/MergeFeatureController.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/screen/windows/DifficultySkin.h"
#include "match3/view/feedback/FeedbackTable.h"
#include "merge/rules/Addons.h"
#include "meta/MainManager.h"
#include "meta/home/StateSwitchers.h"
#include "meta/screens/LevelWindows.h"

#include <algorithm>
#include <map>
#include <stdexcept>

namespace Dodi {

using Engine::App;
using Currency = MergeGame::CurrencyType;

/// As statistics call it.
static std::string PurposeOf(const std::string& reason) {
    return reason.starts_with("merge_") ? reason : "merge_" + reason;
}

// --- the host

MergeHost::MergeHost(MainManager& game, MergeFeatureController& feature, EventInstance& event)
    : game(game), feature(feature), event(event) {}

Base::DateTime MergeHost::RealTime() const { return game.now(); }

int MergeHost::Amount(Currency currency) const {
    if (currency == Currency::Coins) return game.currencies.GetHardCurrency();
    return currency == Currency::Energy ? event.Save.energy : event.Save.questPoints;
}

void MergeHost::Add(Currency currency, int value, const std::string& reason, bool paid) {
    const auto expense = paid ? ExpenseType::Paid : ExpenseType::Free;
    if (currency == Currency::Coins) return game.currencies.AddHardCurrency(value, expense, PurposeOf(reason));
    if (currency == Currency::Cameras) return feature.AddQuestPoints(value, reason);
    event.Save.energy += value;
    game.consumables.Add(ConsumableType::MergeEnergy, value, expense, PurposeOf(reason));
}

void MergeHost::Spend(Currency currency, int value, const std::string& reason, bool) {
    if (currency == Currency::Coins) {
        game.currencies.TrySpendHardCurrency(value, PurposeOf(reason));
    } else if (currency == Currency::Energy) {
        feature.RestoreEnergy(); // the time for the next one begins now
        event.Save.energy -= value;
        game.consumables.Spend(ConsumableType::MergeEnergy, value, PurposeOf(reason));
    } else {
        event.Save.questPoints -= value;
    }
}

int MergeHost::MaximalEnergy() const { return event.GetMaxEnergy(); }
int MergeHost::SecondsToRestoreEnergy() const { return event.SecondsToNextEnergy(game.now()); }
int MergeHost::CurrentProgressLevel() const { return event.Pass ? event.Pass->ActualLevel() + 1 : 0; }

MergeGame::SpScoreData MergeHost::CurrentScoreData() const {
    if (!event.Pass || event.Pass->AllLevelsCompleted()) return {};
    const int level = event.Pass->ActualLevel();
    return {event.Pass->Progress(level), event.Pass->Goal(level)};
}

auto MergeHost::PremiumOffer() const -> std::optional<PremiumBonus> {
    if (!event.Pass || event.Save.BattlePass.IsPremiumActive) return {};
    return PremiumBonus{event.Config.BattlePassAdditionalMaxEnergy, event.Config.BattlePassAdditionalEnergy};
}

int MergeHost::UnclaimedRewardAmount() const { return event.AvailableUnclaimedRewardAmount(); }
Base::TimeSpan MergeHost::TimeLeft() const { return event.Save.EndDate - game.now(); }
bool MergeHost::IsMultiplierActive() const { return game.multiplier.MultiplierFactor() > 1; }

bool MergeHost::CheckCondition(const std::string& condition) const {
    return game.shop.conditions.Check(condition).IsTrue;
}

void MergeHost::TryBuy(const std::string& id, const MergeGame::PurchasePendingData& data, Result result) {
    feature.TryBuy(id, data, std::move(result));
}
std::string MergeHost::TryGetPrice(const std::string& id) const { return game.shop.store.GetPrice(id); }
const MergeGame::OfferInfo* MergeHost::MergeOfferState() const { return feature.MergeOfferState(); }
void MergeHost::MarkPurchased() { feature.MarkPurchased(); }

// --- at the board

Engine::Routine MergeStateSwitcher::OnEnter(GameState previous, Payload, LoadingTask&) {
    EventInstance* const event = feature.CurrentEvent();
    if (!event) throw std::runtime_error("There is no merge event");
    feature.RestoreEnergy();
    event->Save.LastPlayDate = game.now();
    if (previous == GameState::Design) feature.TellOfEvent("enter_event_merge");
    host.emplace(game, feature, *event);
    sounds.emplace(game.soundManager, App().content.Load<Puzzle::Match3::FeedbackTable>("merge/Sounds"));
    merge = &Engine::Copy(*App().content.Load<MergeGame::MergeController>("merge/Game"));
    game.ui.GameplayCamera = &merge->Camera();
    const EventConfig::Look& look = event->Config.LookAt(game.now());
    if (!merge->StartGame({*host, *host, &*sounds, feature.Bank(), look.Background, look.MergeSkinType},
                          event->Save.Game))
        throw std::runtime_error("There is no merge board");
    if (previous == GameState::Match3)
        if (const auto won = game.match3.TakeRewardToPay()) received.Coins += won->coins;

    co_await Engine::Ask<>([this](auto answer) {
        game.ui.Screens->Show("MergeScreen", [this, answer](BaseFrame* frame) {
            answer();
            auto* shown = dynamic_cast<MergeGame::MainWindow*>(frame);
            if (!shown || !merge) return;
            window = shown;
            shown->SetGame(*merge);
            Listen(*shown);
        });
    });
    game.ui.EnableUi();
}

void MergeStateSwitcher::OnFadeOutComplete(GameState previous) {
    if (!merge || !window) return;
    feature.DeliverPending(*merge);
    const MergeGame::Purchase seenNow = std::exchange(received, {});
    if (seenNow.Energy > 0 || seenNow.Coins > 0) window->ShowReceived(seenNow);
    if (previous == GameState::Design && !merge->Tutorials().HasActiveTutorial()) feature.ProposeOffer();
}

void MergeStateSwitcher::Listen(MergeGame::MainWindow& shown) {
    events.Clear();
    events += shown.OnExitRequest.Subscribe([this] { game.states.SwitchToState(GameState::Design); });
    events += shown.OnMach3StartRequest.Subscribe([this] { StartLevel(); });
    events += shown.OnEventScreenRequest.Subscribe([this] { feature.ShowPass(); });
    events += shown.OnPremiumRequest.Subscribe([this] { feature.ShowPass(); });
    events += shown.OnCardsRequest.Subscribe([this] { feature.ShowEventScreen(); });
    events += shown.OnBankRequest.Subscribe([this] { game.bank.ShowBankWindow(true, ShowingQueueType::OutOfQueue); });
    events += merge->Saving.Subscribe([this] { isChanged = true; });
    events += App().Paused.Subscribe([this] { Save(); });
    events += App().Quitting.Subscribe([this] { Save(); });
    shown.SetHasCards(!feature.CurrentEvent()->Config.EventRewardsStages.empty());
    ShowLevelDifficulty();
    TellOfQuestsAndPurchases();
}

/// The next level may be a hard one.
void MergeStateSwitcher::ShowLevelDifficulty() {
    const std::string uid = game.match3.GetLevelUid(game.progress.GetActiveBranchLevelNumber());
    if (uid.empty()) return;
    Puzzle::Match3::DifficultySkin::Apply(window->Object(),
                                          Puzzle::Match3::DifficultyOf(game.levels.Preview(uid)->Board()));
}

std::string MergeStateSwitcher::ActiveQuests() const {
    std::vector<std::string> active;
    if (merge && merge->GameStarted())
        for (auto& quest : merge->Quests().ActiveQuests()) active.push_back(quest.ChainID());
    return "{" + Base::Join(active, ", ") + "}";
}

/// Statistics know some items by names of their own.
static std::string NameForStatistics(MergeGame::ObjectType type) {
    using enum MergeGame::ObjectType;
    static const std::map<MergeGame::ObjectType, const char*> names{
        {DefaultObject1Mail, "Sleds"},       {DefaultObject2Talismans, "Socks"},
        {DefaultObject3Sweets, "Bears"},     {DefaultObject4Gifts, "Coockies"},
        {DefaultObject5Furniture, "Toys"},   {DefaultObject6Caskets, "Bags"},
        {DefaultObject8Plants, "Sweets"},    {DefaultObject9Keys, "Snowman"},
        {DefaultObject11Coins, "Gifts"},     {DefaultObject13Jewellery, "Tree_toys"},
        {DefaultObject16Mails, "Fireplace"}, {DefaultObject17PhotoSets, "Wreath"},
        {DefaultObject18Lamp, "Bells"},      {DefaultObject19Cameras, "Trees"}};
    const auto own = names.find(type);
    return own == names.end() ? std::string(Base::NameOf(type)) : own->second;
}

static const char* NameForStatistics(MergeGame::QuestItemType kind) {
    if (kind == MergeGame::QuestItemType::Fillers) return "Filer";
    if (kind == MergeGame::QuestItemType::FillersMaxLevel) return "Item_quest";
    return kind == MergeGame::QuestItemType::Paywalls ? "Paywall" : "Main";
}

void MergeStateSwitcher::TellOfQuestsAndPurchases() {
    using Quest = MergeGame::QuestsManager::Quest;
    const auto tellItem = [this](MergeGame::ObjectType type, int stage, int price, const char* source) {
        auto item = Engine::Json::List({Engine::Json(NameForStatistics(type)), stage, 1});
        feature.TellOfBoard("merge_items_change", {{"merge_paid_values_receive", item},
                                                   {"merge_type_price", Engine::Json::List({"coins", price})},
                                                   {"merge_values_even", source},
                                                   {"merge_energy_balance", merge->Board().Energy.Amount()},
                                                   {"hard_balance", merge->Board().Coins.Amount()}});
    };
    const auto idOf = [](const Quest& quest) { return Base::Format("{0}_{1}", quest.ChainID(), quest.Number); };
    events += merge->Quests().QuestStarted.Subscribe([this, idOf](const Quest& quest) {
        feature.TellOfBoard("event_quest_start", {{"merge_quest_id", idOf(quest)},
                                                  {"merge_quest_tipe", NameForStatistics(quest.Chain->Kind)}});
    });
    events += merge->Quests().QuestFinished.Subscribe([this, idOf](const MergeGame::QuestsManager::Completion& done) {
        feature.TellOfBoard(
            "event_quest_finished",
            {{"merge_quest_id", idOf(done.Done)}, {"merge_quest_score", done.Done.Stage.Rewards.CamerasRewardAmount}});
    });
    events += merge->Bank().Delivered.Subscribe([tellItem](const MergeGame::Purchase& purchase) {
        if (purchase.Price > 0)
            tellItem(purchase.Items.front().Type, purchase.Items.front().ObjectStage, purchase.Price, purchase.Source);
    });
    events += merge->Board().Changed.Subscribe([tellItem](const MergeGame::ObjectLogic& item, auto change) {
        if (const auto* bubble =
                change == MergeGame::ItemChange::BubbleBought ? item.Get<MergeGame::BubbleAddon>() : nullptr)
            tellItem(item.Type, item.Stage(), bubble->GetBubblePoppingPrice(), "merge_bubble");
    });
}

void MergeStateSwitcher::StartLevel() {
    if (game.match3.GetLevelUid(game.progress.GetActiveBranchLevelNumber()).empty()) return;
    game.ui.Windows->Show("LevelBriefingWindow", [this](BaseFrame* frame) {
        auto* shown = dynamic_cast<LevelBriefingWindow*>(frame);
        if (!shown) return;
        shown->Show(game.levels, game.match3);
        briefing = shown->OnPlayPressed.Subscribe([this] {
            const bool mayPlay = game.lives.CurrentLivesCount() > 0 || game.lives.IsInfinityLives();
            game.ui.Windows->Hide();
            // Lives are to be had at home.
            game.states.SwitchToState(mayPlay ? GameState::Match3 : GameState::Design);
        });
    });
}

void MergeStateSwitcher::Receive(const MergeGame::Purchase& purchase) {
    if (merge && window) return window->ShowReceived(purchase);
    received.Energy += purchase.Energy;
    received.Coins += purchase.Coins;
}

void MergeStateSwitcher::Refresh() {
    if (!merge || !merge->GameStarted()) return;
    if (std::exchange(isChanged, false)) {
        feature.CurrentEvent()->Save.Game = merge->GetState();
        game.storage.MarkForSaving<MergeFeatureSave>();
    }
    const bool isBusy =
        game.ui.Windows->Served() || game.ui.Popups->Served() || merge->Board().Cameras.ReservedAmount();
    if (!isBusy && merge->Board().IsMainTutorialCompleted && !merge->Tutorials().HasActiveTutorial())
        feature.CheckLevelUp();
}

void MergeStateSwitcher::Save() {
    if (!merge || !merge->GameStarted() || !feature.CurrentEvent()) return;
    feature.CurrentEvent()->Save.Game = merge->GetState();
    game.storage.MarkForSaving<MergeFeatureSave>();
    game.storage.Flush();
}

Engine::Routine MergeStateSwitcher::OnLeave(GameState next) {
    merge->ReleaseReserved();
    Save();
    if (next == GameState::Design) feature.TellOfEvent("exit_event_merge");
    events.Clear();
    game.ui.Screens->Hide();
    game.ui.Tutorials->Hide();
    merge->Object().DestroyNow();
    sounds.reset();
    host.reset();
    return {};
}

} // namespace Dodi
