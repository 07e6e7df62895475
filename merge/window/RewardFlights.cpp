/*
 * Shows rewards and purchases flying from where they come from to the bars, the stack or the quest
 * that receives them. The goods themselves are booked elsewhere; here, landing portions release
 * the amounts that were reserved for them. Show() connects to the game and must come first.
 * Handed-in items and purchases are then collected in two lists, until PayQuest() and
 * FlyPurchases() take them out and start the flights. A flight can outlast the game or the window,
 * so the callbacks test their references before they use them.
 */
#include "merge/window/RewardFlights.h"

#include "base/Numbers.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/Copy.h"
#include "engine/scene/PartOf.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiMoves.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardView.h"
#include "widgets/Effects.h"
#include "widgets/Flights.h"

namespace MergeGame {

using Base::Vector3;

void RewardFlightsConfig::FlyFromQuestsUiAnimationGeneralConfig::Describe(Base::Fields& f) {
    FIELDS(f, ItemsDelay, GeneralStartDelay, RewardsDelay, ObjectsDelay, QuestPanelPlayRewardAnimationDelay,
           QuestPanelItemHideDelay);
}

void RewardFlightsConfig::PurchasedObjectsAnimationConfig::Describe(Base::Fields& f) {
    FIELDS(f, AppearScaleXConfig, AppearScaleYConfig, AppearAlphaConfig, AppearRotationConfig, AppearAngle, AppearDelay,
           ShownFor, FlyDelay, Darkness, Distance);
}

void RewardFlightsConfig::Describe(Base::Fields& f) { FIELDS(f, FlyFromQuestsAnimationConfig, PurchasedObjects); }

void PurchasedView::Describe(Base::Fields& f) { FIELDS(f, icon, count); }

void PurchasedView::Show(const MainConfig& config, const KnownObjectInfo& item, int newCount) {
    icon->Show(config, item.type, item.stage);
    // A single item gets no number.
    count->SetText(newCount > 1 ? Base::Format("x{0}", newCount) : "");
}

void PurchasedView::Appear(const RewardFlightsConfig::PurchasedObjectsAnimationConfig& times, float delay) {
    auto& group = Object().GetOrAdd<Engine::CanvasGroup>();
    group.SetAlpha(0);
    Object().SetLocalScale({0, 0, 1});
    Object().SetLocalEuler({0, 0, times.AppearAngle});
    const auto run = [delay](const Dodi::TweenConfig& config, Engine::Tween tween) {
        config.Run(std::move(tween)).SetDelay(config.delay + delay);
    };
    run(times.AppearScaleXConfig, Engine::ScaleAxisTo(Object(), 0, 1, times.AppearScaleXConfig.duration));
    run(times.AppearScaleYConfig, Engine::ScaleAxisTo(Object(), 1, 1, times.AppearScaleYConfig.duration));
    run(times.AppearAlphaConfig, Engine::FadeTo(group, 1, times.AppearAlphaConfig.duration));
    run(times.AppearRotationConfig, Engine::TurnLocalTo(Object(), {}, times.AppearRotationConfig.duration));
    // The first item of a row has no delay, and so no effect.
    if (delay > 0) Engine::CallAfter(delay, *this, [this] { Dodi::PlayEffect("merge/Landed", Object()); });
}

void RewardFlights::Describe(Base::Fields& f) {
    FIELDS(f, config, coinsBar, energyBar, albumButton, questPanel, stackPanel, blocker, dim, purchasedView);
}

void RewardFlights::Show(MergeController& newGame) {
    game = &newGame;
    blocker->SetActive(false);
    // Flights of the last game may still end after this; BlockUntilEnd() therefore tests for 0
    // before it counts down.
    pendingFlights = 0;
    handedIn.clear();
    purchases.clear();
    gameConnections.Clear();
    gameConnections += game->View().HandedIn.Subscribe([this](const ObjectLogic& item, Vector3 position) {
        // In the board's own coordinates, x is the column. A rounded value of 4 or more counts as
        // coming from the right, which later selects another variant of the flight.
        const float column = game->View().Object().WorldToLocal(position).x;
        handedIn.push_back(
            {{item.Type, item.Stage()}, ToWindowPosition(*game, *this, position), Base::Round(column) > 3});
    });
    // The quest's items must have been reported by HandedIn before this, because PayQuest() takes
    // whatever has been collected by then.
    gameConnections += game->Quests().QuestFinished.Subscribe([this](auto& completion) { PayQuest(completion); });
    // Purchases are only noted here. They start to fly when FlyPurchases() is called.
    const auto addPurchase = [this](const Purchase& purchase) { purchases.push_back(purchase); };
    gameConnections += game->Bank().Delivered.Subscribe(addPurchase);
    gameConnections += game->Energy().Bought.Subscribe(addPurchase);
    gameConnections += game->EnergyOffer().Bought.Subscribe(addPurchase);
    gameConnections += game->SpecialOffer().Bought.Subscribe(addPurchase);
    if (auto* coins = coinsBar->FlyTarget().Get<Dodi::RewardTarget>()) { // also gets coins from windows over the board
        gameConnections += coins->Limited.Subscribe([this](int maxAmount) {
            if (!IsPlaying()) return;
            CurrencyStats& stats = StatsOf(CurrencyType::Coins);
            // Holds back what exceeds the given maximum: with 500 coins and a maximum of 420, 80
            // are reserved. The portions that land release them again.
            stats.Reserve(std::max(stats.Amount() - maxAmount, 0));
        });
        gameConnections += coins->Landed.Subscribe([this](const Dodi::RewardInfo& portion) {
            if (IsPlaying()) StatsOf(CurrencyType::Coins).ReleaseReservedAmount(portion.Amount);
        });
    }
    game->View().bringFromStack = [self = Engine::Ref(this)](const ObjectLogic& item, Vector3 to, auto onLanded) {
        if (self)
            self->BringFromStack(item, to, std::move(onLanded));
        else
            onLanded(); // the board may outlive the window
    };
}

// Uses the same order of cases as BarOf(), so the stats and the bar of a currency belong together;
// whatever is neither coins nor energy counts as cameras.
CurrencyStats& RewardFlights::StatsOf(CurrencyType currency) const {
    BoardLogic& board = game->Board();
    if (currency == CurrencyType::Coins) return board.Coins;
    return currency == CurrencyType::Energy ? board.Energy : board.Cameras;
}

CurrencyBar& RewardFlights::BarOf(CurrencyType currency) const {
    if (currency == CurrencyType::Coins) return *coinsBar;
    return currency == CurrencyType::Energy ? *energyBar : albumButton->Bar();
}

std::shared_ptr<Engine::Sprite> RewardFlights::IconOf(const KnownObjectInfo& item) const {
    return MergeGame::IconOf(game->Board().Config, item.type, item.stage);
}

std::shared_ptr<Engine::Sprite> RewardFlights::ShadowOf(const KnownObjectInfo& item) const {
    return MergeGame::ShadowOf(game->Board().Config, item.type, item.stage);
}

void RewardFlights::SetCoinTargetEnabled(bool isEnabled) const {
    if (auto* coins = coinsBar->FlyTarget().Get<Dodi::RewardTarget>()) coins->SetEnabled(isEnabled);
}

// --- single flights

auto RewardFlights::LandingOf(CurrencyType currency) -> Landing {
    // The target is fixed now, but the stats are looked up at each landing, so no reference to the
    // board is kept during the flight.
    return {&BarOf(currency).FlyTarget(), [self = Engine::Ref(this), currency](int portion) {
                // The game may have ended before they land; then nothing is reserved any more.
                if (!self || !self->IsPlaying()) return;
                self->StatsOf(currency).ReleaseReservedAmount(portion);
                self->BarOf(currency).PlayFillPortion();
            }};
}

// Starts the flight of an amount to its bar and returns it, so that callers can wait for its end.
// The source decides about sound and haptics.
Engine::Sequence RewardFlights::FlyCurrency(CurrencyType currency, int amount, Vector3 from, float delay, Source source,
                                            float waitTime) {
    // Indexed by the value of CurrencyType, so the order has to match that of the enum.
    static constexpr const char* Sounds[] = {"METAUI_coins_add_to_hud", "energy_fly_to_hud_long",
                                             "goal_done_hearts_fly"};
    // Callers attach OnEnd() to the result, so they get an empty sequence rather than none.
    if (amount <= 0) return Engine::NewSequence();
    if (!game->HasSounds())
        Engine::Log::Warning(
            Base::Format("{0} sound is not playing, objectsSoundsAndHapticsLogic is not set", currency));
    const auto play = [game = game, sound = Sounds[static_cast<int>(currency)]] {
        if (game) game->PlaySound(sound);
    };
    const bool isHeardAtOnce = source == Source::Middle || currency == CurrencyType::Cameras; // photos leap out
    if (isHeardAtOnce) Engine::CallAfter(delay, *this, play);
    // Portions depart one by one, but only the first is heard: the exchange sets the flag on the
    // first call. If the sound has been scheduled above, the flag is set from the start.
    const auto onDeparted = [play, isHeard = isHeardAtOnce](int) mutable {
        if (!std::exchange(isHeard, true)) play();
    };
    const Landing landing = LandingOf(currency);
    // Wraps the landing of the currency: the amount is released first, and flights from a quest
    // can also be felt.
    const auto onLanded = [self = Engine::Ref(this), landing, source](int portion) {
        landing.onLanded(portion);
        if (source == Source::Quest && self && self->IsPlaying()) Engine::App().haptics.Play(Engine::Haptic::Selection);
    };
    return Dodi::Fly(Object(),
                     {.trajectory = currency == CurrencyType::Cameras ? "flights/MergeCameras" : "flights/MergeEnergy",
                      .sprite = BarOf(currency).Picture(),
                      .from = from,
                      .to = landing.target,
                      .amount = amount,
                      .delay = delay,
                      .waitTime = waitTime,
                      .onLanded = onLanded,
                      .onDeparted = onDeparted,
                      .isCountedLate = source == Source::Middle});
}

Engine::Sequence RewardFlights::FlyToStack(const KnownObjectInfo& item, int count, Vector3 from, float delay) {
    // ReleaseReserved() is called once per item, so a portion of 3 makes three calls. The test in
    // the loop stops it if the game ends in between.
    const auto onLanded = [self = Engine::Ref(this), item](int portion) {
        while (self && self->IsPlaying() && portion-- > 0) self->game->Stack().ReleaseReserved(item.type, item.stage);
    };
    const auto onDeparted = [game = game](int) {
        if (game) game->PlaySound("ui_meta_common_fly_to_hud");
    };
    return Dodi::Fly(Object(), {.trajectory = "flights/MergeItem",
                                .sprite = IconOf(item),
                                .shadow = ShadowOf(item),
                                .from = from,
                                .to = &stackPanel->FlyTarget(),
                                .amount = count,
                                .delay = delay,
                                .onLanded = onLanded,
                                .onDeparted = onDeparted});
}

void RewardFlights::FlyPresents(const std::vector<QuestTarget>& items, Vector3 from, float delay) {
    std::vector<Dodi::Flight::Picture> pictures;
    for (const auto& [type, stage, count] : items) pictures.push_back({IconOf({type, stage}), ShadowOf({type, stage})});
    // The items differ, so the callback has to remember which one lands next. Portions of 2 and
    // then 1 release the items 0 and 1, and then item 2. The bound keeps a larger portion from
    // reading past the end.
    const auto onLanded = [self = Engine::Ref(this), items, next = std::size_t(0)](int portion) mutable {
        for (; self && self->IsPlaying() && portion > 0 && next < items.size(); --portion, ++next)
            self->game->Stack().ReleaseReserved(items[next].Type, items[next].Stage);
    };
    Dodi::Fly(Object(), {.trajectory = "flights/MergePresents",
                         .pictures = std::move(pictures),
                         .from = from,
                         .to = &stackPanel->FlyTarget(),
                         .amount = static_cast<int>(items.size()),
                         .delay = delay,
                         .onLanded = onLanded});
}

// Several flights can be on their way at once. The blocker appears with the first and goes only
// when the count is back at 0, so a short flight doesn't unblock the window while a longer one is
// still going.
void RewardFlights::BlockUntilEnd(Engine::Sequence flight) {
    ++pendingFlights;
    blocker->SetActive(true);
    flight.OnEnd([self = Engine::Ref(this)] {
        if (self && self->pendingFlights > 0 && --self->pendingFlights == 0) self->blocker->SetActive(false);
    });
}

void RewardFlights::RaiseLevelReachedAfter(Engine::Sequence flight) {
    // Held by the callback below, so input stays locked for the whole flight and while
    // LevelReached is raised. It is shared because a callback may be copied; the last copy to go
    // unlocks.
    auto lock = std::make_shared<const Dodi::InputLock>(*Dodi::UiManager::Instance(), "QuestsManager",
                                                        Dodi::InputManager::LockLevel::LockAllInput);
    flight.OnEnd([self = Engine::Ref(this), lock = std::move(lock)] {
        if (self && self->IsPlaying()) self->LevelReached.Raise();
    });
}

// For show only: unlike FlyCurrency(), it doesn't release any reserved coins. The side of the
// window where the coin starts selects the trajectory.
void RewardFlights::FlyCoin(Vector3 from) {
    game->PlaySound("coin_fly_to_hud");
    const bool isFromLeft = Object().WorldToLocal(from).x < 0;
    Dodi::Fly(Object(), {.trajectory = isFromLeft ? "flights/MergeSoldItemRight" : "flights/MergeSoldItem",
                         .sprite = coinsBar->Picture(),
                         .from = from,
                         .to = &coinsBar->FlyTarget(),
                         .onLanded = [bar = coinsBar, game = game](int) {
                             if (game) game->PlaySound("coin_land_to_hud");
                             if (bar) bar->PlayFillPortion();
                         }});
}

void RewardFlights::FlyNewLevel(int level, Vector3 from, std::function<void()> onLanded) {
    // FlyPurchases() counts its delay from this moment. It is set before the early return below,
    // so it also applies if nothing can fly.
    levelTakenAt = Engine::App().clock.Now();
    Engine::SceneObject& target = albumButton->LevelRoot();
    // The caller waits for onLanded, so it is called even without a flight.
    if (!target.IsLive()) return onLanded(); // the player has just left the board
    // A copy flies, while the original stays in the album button as the target.
    Engine::SceneObject& number = Engine::Copy(target, &Object());
    // The copy may contain the effect of a level that has just arrived.
    for (auto* sparkles : number.GetAllBelow<Engine::ParticleEffect>()) sparkles->Object().DestroyNow();
    number.SetPosition(from);
    Engine::PartOf<Engine::Text>(number).SetText(std::to_string(level));
    Dodi::FlyTo(number, target, game->Board().Config.IconMoveAnimation)
        .TieTo(number)
        .OnEnd([number = Engine::Ref(&number), button = albumButton, onLanded = std::move(onLanded)] {
            // The flying number, the button or both may be gone by now. Each is tested on its own,
            // and onLanded runs in any case.
            if (number) number->Destroy();
            if (button) Dodi::ShowArrival(button->LevelRoot(), "");
            onLanded();
        });
}

void RewardFlights::BringFromStack(const ObjectLogic& item, Vector3 to, std::function<void()> onLanded) {
    // A flight needs an object as its target, but here there is only a position on the board. This
    // empty object marks it and is removed on landing.
    Engine::SceneObject& cell = Object().AddChild("Cell");
    cell.SetPosition(ToWindowPosition(*game, *this, to));
    Dodi::Fly(Object(), {.trajectory = "flights/MergeFromStack",
                         .sprite = IconOf({item.Type, item.Stage()}),
                         .from = stackPanel->FlyTarget().Position(),
                         .to = &cell,
                         .onLanded = [cell = Engine::Ref(&cell), onLanded = std::move(onLanded)](int) {
                             if (cell) cell->Destroy();
                             onLanded();
                         }});
}

// --- a quest

void RewardFlights::PayQuest(const QuestsManager::Completion& completion) {
    const auto& times = config->FlyFromQuestsAnimationConfig;
    // Null if the panel doesn't show the quest. The rewards then start from the panel itself, and
    // the items fly there.
    const Engine::Ref<QuestItem> quest = questPanel->Complete(completion, times.QuestPanelPlayRewardAnimationDelay);
    const QuestRewards& rewards = completion.Done.Stage.Rewards;
    // Only a currency that is really paid moves the next one back. With a start of 0.5 and a step
    // of 0.3, cameras fly at 0.5 and energy at 0.8; without cameras, energy already flies at 0.5.
    float delay = times.GeneralStartDelay;
    for (const auto& [currency, amount] : {std::pair(CurrencyType::Cameras, rewards.CamerasRewardAmount),
                                           std::pair(CurrencyType::Energy, rewards.EnergyRewardAmount)}) {
        if (amount <= 0) continue;
        const Vector3 from = quest ? quest->PlayRewardLeaving(currency) : questPanel->Object().Position();
        const Engine::Sequence flight = FlyCurrency(currency, amount, from, delay, Source::Quest);
        if (currency == CurrencyType::Cameras && game->Board().Host.IsRewardWindowAvailable())
            RaiseLevelReachedAfter(flight);
        delay += times.RewardsDelay;
    }
    if (!rewards.StackItemReward.empty())
        FlyPresents(rewards.StackItemReward, quest ? quest->PlayPresentLeaving() : questPanel->Object().Position(),
                    times.ObjectsDelay);
    // Takes the collected items out, so the next quest starts with an empty list. When the last
    // one has landed, and after a further delay, Release() frees the panel, which has been waiting
    // since Complete().
    FlyItems(std::exchange(handedIn, {}), quest, [this, quest, hideDelay = times.QuestPanelItemHideDelay] {
        Engine::CallAfter(hideDelay, *this, [this, quest] {
            if (quest && questPanel) questPanel->Release(*quest);
        });
    });
}

void RewardFlights::FlyItems(const std::vector<HandedIn>& items, const Engine::Ref<QuestItem>& quest,
                             std::function<void()> onDone) {
    // Without items there is no landing to count, so the quest would never be released if this
    // didn't report the end itself.
    if (items.empty()) return onDone();
    float delay = 0;
    // Each flight has its own callback, so the counter must be shared; whichever item lands last
    // calls onDone.
    const auto remaining = std::make_shared<std::size_t>(items.size());
    for (const auto& [item, from, isFromRight] : items) {
        // Null if the quest is not shown or has no target for this item.
        const Engine::Ref<TargetItem> target = quest ? quest->FindTarget(item) : nullptr;
        const auto onDeparted = [game = game](int) {
            if (game) game->PlaySound("goal_done_fly_to_hud");
        };
        const auto onLanded = [self = Engine::Ref(this), quest, target, remaining, onDone](int) {
            if (!self) return;
            if (self->game) self->game->PlaySound("goal_done_land_in_hud");
            if (quest && target) quest->React(*target);
            if (--*remaining == 0) onDone();
        };
        Dodi::Fly(Object(), {.trajectory = "flights/MergeHandedIn",
                             .sprite = IconOf(item),
                             .from = from,
                             .to = target ? &target->Object() : &questPanel->Object(),
                             .delay = delay,
                             .onLanded = onLanded,
                             .onDeparted = onDeparted,
                             .offsetIndex = isFromRight ? 1 : 0,
                             .isVisibleDuringDelay = true});
        // Items leave one after another: with a delay of 0.1, three of them start at 0, 0.1 and
        // 0.2.
        delay += config->FlyFromQuestsAnimationConfig.ItemsDelay;
    }
}

// --- purchases

void RewardFlights::Reserve(const Purchase& received) {
    CurrencyStats &energy = game->Board().Energy, &coins = game->Board().Coins;
    // Limited to what is there: if 100 were received but only 30 are left, 30 are reserved.
    energy.Reserve(std::min(received.Energy, energy.Amount()));
    coins.Reserve(std::min(received.Coins, coins.Amount())); // some may be spent already
}

// Hides the amounts behind a reservation right away, as the flights that release it only start
// with FlyPurchases().
void RewardFlights::ShowReceived(const Purchase& received) {
    Reserve(received);
    purchases.push_back(received);
}

// Merges purchases so that equal things are shown once: the energy is summed up, and two items of
// the same type and stage become one view with "x2". Returns a function for each of them, which
// shows it at a given place and lets it fly later. Energy comes first, then the items in the order
// of their first appearance. Coins are not handled here.
auto RewardFlights::GroupGoods(const std::vector<Purchase>& bought) -> std::vector<ShowGoods> {
    std::vector<ShowGoods> goods;
    int energy = 0;
    std::vector<std::pair<KnownObjectInfo, int>> items;
    for (const Purchase& purchase : bought) {
        energy += purchase.Energy;
        for (const StackItemInfo& stackItem : purchase.Items) {
            const KnownObjectInfo kind{stackItem.Type, stackItem.ObjectStage};
            // A linear search keeps the order in which the items were bought, which also decides
            // their places in the row.
            const auto found = std::ranges::find(items, kind, &std::pair<KnownObjectInfo, int>::first);
            if (found == items.end())
                items.emplace_back(kind, 1);
            else
                ++found->second;
        }
    }
    if (energy > 0)
        goods.emplace_back([=, this](Vector3 position, float delay, float waitTime) {
            BlockUntilEnd(FlyCurrency(CurrencyType::Energy, energy, position, delay, Source::Row, waitTime));
        });
    for (const auto& [item, count] : items)
        goods.emplace_back([=, this](Vector3 position, float delay, float waitTime) {
            PurchasedView& view = Engine::Copy(*purchasedView, &Object());
            view.Show(game->Board().Config, item, count);
            view.Object().SetPosition(position);
            view.Appear(config->PurchasedObjects, delay);
            // The view appears, rests and then leaves: 0.2 of delay, 0.3 of appearing and 1 of
            // waiting make 1.5 seconds. The flight starts and the view is destroyed at that same
            // moment, so one picture takes over from the other.
            const float departure = delay + config->PurchasedObjects.AppearScaleXConfig.duration + waitTime;
            BlockUntilEnd(FlyToStack(item, count, position, departure));
            view.Object().DestroyAfter(departure);
        });
    return goods;
}

/// Returns the place in the window where rewards appear; those of a new level do so where its window has shown them.
static Vector3 RowCenter(bool isOfNewLevel) { return {0, isOfNewLevel ? -330.0f : 0, 0}; }

// Starts the flights of the noted purchases. While another window covers this one, those that
// belong in a row are kept for a later call.
void RewardFlights::FlyPurchases(bool isCovered) {
    auto& canvas = Engine::PartOf<Engine::Canvas>(Object());
    // Comes before the early returns, so the usual order is restored even if there is nothing to
    // show.
    if (!isCovered) canvas.ResetOwnOrder();
    const float delay = game->Board().Config.levelUpWindowRewardsApplyDelay;
    // Too early after a new level. The purchases stay in the list for a later call: with a level
    // taken at 10 and a delay of 0.5, a call at 10.3 changes nothing here.
    if (levelTakenAt && Engine::App().clock.Now() < *levelTakenAt + delay) return;
    // Reads and clears the time, so the special place for a new level applies to one call only.
    const bool isOfNewLevel = std::exchange(levelTakenAt, {}).has_value();
    if (purchases.empty()) return;
    // Raises the canvas, so the flights are not hidden behind the window that covers it.
    if (isCovered) canvas.SetOwnOrder(CurrencyBar::OverrideHudOrder);
    std::vector<Purchase> rowPurchases;
    // The list is emptied before the loop, as purchases for the row may be put back into it below.
    for (const Purchase& purchase : std::exchange(purchases, {})) {
        if (purchase.IsShownInRow) {
            rowPurchases.push_back(purchase);
            continue;
        }
        const Vector3 center = RowCenter(isOfNewLevel);
        // With both currencies, energy starts 190 to the left and coins 190 to the right of the
        // centre. A single one starts in the centre; the call for the other, with an amount of 0,
        // does nothing.
        const Vector3 offset(purchase.Energy > 0 && purchase.Coins > 0 ? 190 : 0, 0, 0);
        FlyCurrency(CurrencyType::Energy, purchase.Energy, Object().LocalToWorld(center - offset), 0, Source::Middle);
        FlyCurrency(CurrencyType::Coins, purchase.Coins, Object().LocalToWorld(center + offset), 0, Source::Middle);
    }
    if (isCovered)
        purchases = std::move(rowPurchases);
    else
        ShowRow(rowPurchases, isOfNewLevel);
}

void RewardFlights::ShowRow(const std::vector<Purchase>& bought, bool isOfNewLevel) {
    const std::vector<ShowGoods> goods = GroupGoods(bought);
    if (goods.empty()) return;
    const Vector3 center = RowCenter(isOfNewLevel);
    const auto& times = config->PurchasedObjects;
    constexpr int ItemsPerRow = 5;
    // Rounds up: 7 goods need (7 + 4) / 5 = 2 rows.
    const int count = static_cast<int>(goods.size()), rows = (count + ItemsPerRow - 1) / ItemsPerRow;
    // The time until the last one has appeared and rested: for 3 goods with 0.1 between them, 0.3
    // to appear and 1 to rest, that is 1.5 seconds. It is also when the first one departs, so the
    // window brightens as they start to leave.
    const float shownSeconds =
        times.AppearDelay * static_cast<float>(count - 1) + times.AppearScaleXConfig.duration + times.ShownFor;
    // In seconds. The dimming appears while that of the shop, which has just been closed, is still fading out.
    constexpr float DimAfter = 0.1f, DimSeconds = 0.2f, BrightenSeconds = 0.3f;
    dim->SetAlpha(0);
    if (!isOfNewLevel)
        Engine::NewSequence()
            .Insert(DimAfter, Engine::FadeTo(*dim, times.Darkness, DimSeconds).SetEase(Engine::Ease::InOutSine))
            .Insert(shownSeconds, Engine::FadeTo(*dim, 0, BrightenSeconds))
            .TieTo(dim->Object());
    for (int i = 0; i < count; ++i) {
        // The last row may be shorter: of 7 goods, it gets 2.
        const int row = i / ItemsPerRow, inThisRow = std::min(ItemsPerRow, count - row * ItemsPerRow);
        // Centres each row and the block of rows. Two goods in a row are placed at -0.5 and 0.5
        // times the distance, and the first of two rows gets the larger y, so it is on top.
        const Vector3 position(times.Distance.x *
                                   (static_cast<float>(i % ItemsPerRow) - static_cast<float>(inThisRow - 1) / 2),
                               times.Distance.y * (static_cast<float>(rows - 1) / 2 - static_cast<float>(row)), 0);
        // Those that appear early wait longer, which cancels out the different starts. The
        // departures then differ only by FlyDelay: with 3 goods and an AppearDelay of 0.1, the
        // first waits 0.2 more for the others, and the last one 0.
        const float waitTime = times.AppearDelay * static_cast<float>(count - 1 - i) + times.ShownFor +
                               times.FlyDelay * static_cast<float>(i);
        goods[std::size_t(i)](Object().LocalToWorld(center + position), times.AppearDelay * static_cast<float>(i),
                              waitTime);
    }
}

} // namespace MergeGame
