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
    count->SetText(newCount > 1 ? Base::Format("x{0}", newCount) : "");
}

void PurchasedView::Appear(const RewardFlightsConfig::PurchasedObjectsAnimationConfig& how, float delay) {
    auto& group = Object().GetOrAdd<Engine::CanvasGroup>();
    group.SetAlpha(0);
    Object().SetLocalScale({0, 0, 1});
    Object().SetLocalEuler({0, 0, how.AppearAngle});
    const auto run = [delay](const Dodi::TweenConfig& config, Engine::Tween tween) {
        config.Run(std::move(tween)).SetDelay(config.delay + delay);
    };
    run(how.AppearScaleXConfig, Engine::ScaleAxisTo(Object(), 0, 1, how.AppearScaleXConfig.duration));
    run(how.AppearScaleYConfig, Engine::ScaleAxisTo(Object(), 1, 1, how.AppearScaleYConfig.duration));
    run(how.AppearAlphaConfig, Engine::FadeTo(group, 1, how.AppearAlphaConfig.duration));
    run(how.AppearRotationConfig, Engine::TurnLocalTo(Object(), {}, how.AppearRotationConfig.duration));
    if (delay > 0) Engine::CallAfter(delay, *this, [this] { Dodi::PlayEffect("merge/Landed", Object()); });
}

void RewardFlights::Describe(Base::Fields& f) {
    FIELDS(f, config, coinsBar, energyBar, albumButton, questPanel, stackPanel, blocker, dim, purchasedView);
}

void RewardFlights::Show(MergeController& newGame) {
    game = &newGame;
    blocker->SetActive(false);
    awaited = 0;
    handedIn.clear();
    purchases.clear();
    news.Clear();
    news += game->View().HandedIn.Subscribe([this](const ObjectLogic& item, Vector3 place) {
        const float column = game->View().Object().WorldToLocal(place).x;
        handedIn.push_back({{item.Type, item.Stage()}, OnWindow(*game, *this, place), Base::Round(column) > 3});
    });
    news += game->Quests().QuestFinished.Subscribe([this](auto& completion) { PayQuest(completion); });
    const auto bought = [this](const Purchase& purchase) { purchases.push_back(purchase); };
    news += game->Bank().Delivered.Subscribe(bought);
    news += game->Energy().Bought.Subscribe(bought);
    news += game->EnergyOffer().Bought.Subscribe(bought);
    news += game->SpecialOffer().Bought.Subscribe(bought);
    if (auto* coins = coinsBar->FlyTarget().Get<Dodi::RewardTarget>()) { // also gets coins from windows over the board
        news += coins->Limited.Subscribe([this](int most) {
            if (!IsPlaying()) return;
            CurrencyStats& stats = StatsOf(CurrencyType::Coins);
            stats.Reserve(std::max(stats.Amount() - most, 0));
        });
        news += coins->Landed.Subscribe([this](const Dodi::RewardInfo& portion) {
            if (IsPlaying()) StatsOf(CurrencyType::Coins).ReleaseReservedAmount(portion.Amount);
        });
    }
    game->View().bringFromStack = [self = Engine::Ref(this)](const ObjectLogic& item, Vector3 to, auto landed) {
        self ? self->BringFromStack(item, to, std::move(landed)) : landed(); // the board may outlive the window
    };
}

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

void RewardFlights::SetSeen(bool isSeen) const {
    if (auto* coins = coinsBar->FlyTarget().Get<Dodi::RewardTarget>()) coins->SetEnabled(isSeen);
}

// --- single flights

auto RewardFlights::LandingOf(CurrencyType currency) -> Landing {
    return {&BarOf(currency).FlyTarget(), [self = Engine::Ref(this), currency](int portion) {
                // The game may have ended before they land; then nothing is reserved any more.
                if (!self || !self->IsPlaying()) return;
                self->StatsOf(currency).ReleaseReservedAmount(portion);
                self->BarOf(currency).PlayFillPortion();
            }};
}

Engine::Sequence RewardFlights::FlyCurrency(CurrencyType currency, int amount, Vector3 from, float delay, Source source,
                                            float rest) {
    static constexpr const char* Sounds[] = {"METAUI_coins_add_to_hud", "energy_fly_to_hud_long",
                                             "goal_done_hearts_fly"};
    if (amount <= 0) return Engine::NewSequence();
    if (!game->HasSounds())
        Engine::Log::Warning(
            Base::Format("{0} sound is not playing, objectsSoundsAndHapticsLogic is not set", currency));
    const auto play = [game = game, sound = Sounds[static_cast<int>(currency)]] {
        if (game) game->PlaySound(sound);
    };
    const bool isHeardAtOnce = source == Source::Middle || currency == CurrencyType::Cameras; // photos leap out
    if (isHeardAtOnce) Engine::CallAfter(delay, *this, play);
    const auto departed = [play, isHeard = isHeardAtOnce](int) mutable {
        if (!std::exchange(isHeard, true)) play();
    };
    const Landing landing = LandingOf(currency);
    const auto landed = [self = Engine::Ref(this), landing, source](int portion) {
        landing.landed(portion);
        if (source == Source::Quest && self && self->IsPlaying()) Engine::App().haptics.Play(Engine::Haptic::Selection);
    };
    return Dodi::Fly(Object(),
                     {.look = currency == CurrencyType::Cameras ? "flights/MergeCameras" : "flights/MergeEnergy",
                      .what = BarOf(currency).Picture(),
                      .from = from,
                      .to = landing.place,
                      .amount = amount,
                      .delay = delay,
                      .rest = rest,
                      .landed = landed,
                      .departed = departed,
                      .isCountedLate = source == Source::Middle});
}

Engine::Sequence RewardFlights::FlyToStack(const KnownObjectInfo& item, int count, Vector3 from, float delay) {
    const auto landed = [self = Engine::Ref(this), item](int portion) {
        while (self && self->IsPlaying() && portion-- > 0) self->game->Stack().ReleaseReserved(item.type, item.stage);
    };
    const auto departed = [game = game](int) {
        if (game) game->PlaySound("ui_meta_common_fly_to_hud");
    };
    return Dodi::Fly(Object(), {.look = "flights/MergeItem",
                                .what = IconOf(item),
                                .shadow = ShadowOf(item),
                                .from = from,
                                .to = &stackPanel->FlyTarget(),
                                .amount = count,
                                .delay = delay,
                                .landed = landed,
                                .departed = departed});
}

void RewardFlights::FlyPresents(const std::vector<QuestTarget>& items, Vector3 from, float delay) {
    std::vector<Dodi::Flight::Picture> pictures;
    for (const auto& [type, stage, count] : items) pictures.push_back({IconOf({type, stage}), ShadowOf({type, stage})});
    const auto landed = [self = Engine::Ref(this), items, next = std::size_t(0)](int portion) mutable {
        for (; self && self->IsPlaying() && portion > 0 && next < items.size(); --portion, ++next)
            self->game->Stack().ReleaseReserved(items[next].Type, items[next].Stage);
    };
    Dodi::Fly(Object(), {.look = "flights/MergePresents",
                         .each = std::move(pictures),
                         .from = from,
                         .to = &stackPanel->FlyTarget(),
                         .amount = static_cast<int>(items.size()),
                         .delay = delay,
                         .landed = landed});
}

void RewardFlights::Await(Engine::Sequence flight) {
    ++awaited;
    blocker->SetActive(true);
    flight.OnEnd([self = Engine::Ref(this)] {
        if (self && self->awaited > 0 && --self->awaited == 0) self->blocker->SetActive(false);
    });
}

void RewardFlights::AwaitLevel(Engine::Sequence flight) {
    static constexpr const char* Locker = "QuestsManager";
    Dodi::UiManager::Instance()->UiInput->Lock(Locker, Dodi::InputManager::LockLevel::LockAllInput);
    flight.OnEnd([self = Engine::Ref(this)] {
        if (Dodi::UiManager* ui = Dodi::UiManager::Instance()) ui->UiInput->RemoveLocker(Locker);
        if (self && self->IsPlaying()) self->LevelReached.Raise();
    });
}

void RewardFlights::FlyCoin(Vector3 from) {
    game->PlaySound("coin_fly_to_hud");
    const bool isFromLeft = Object().WorldToLocal(from).x < 0;
    Dodi::Fly(Object(), {.look = isFromLeft ? "flights/MergeSoldItemRight" : "flights/MergeSoldItem",
                         .what = coinsBar->Picture(),
                         .from = from,
                         .to = &coinsBar->FlyTarget(),
                         .landed = [bar = coinsBar, game = game](int) {
                             if (game) game->PlaySound("coin_land_to_hud");
                             if (bar) bar->PlayFillPortion();
                         }});
}

void RewardFlights::FlyNewLevel(int level, Vector3 from, std::function<void()> landed) {
    levelTakenAt = Engine::App().clock.Now();
    Engine::SceneObject& target = albumButton->LevelRoot();
    if (!target.IsLive()) return landed(); // the player has just left the board
    Engine::SceneObject& number = Engine::Copy(target, &Object());
    // The copy may contain the effect of a level that has just arrived.
    for (auto* sparkles : number.GetAllBelow<Engine::ParticleEffect>()) sparkles->Object().DestroyNow();
    number.SetPosition(from);
    Engine::PartOf<Engine::Text>(number).SetText(std::to_string(level));
    Dodi::FlyTo(number, target, game->Board().Config.IconMoveAnimation)
        .TieTo(number)
        .OnEnd([number = Engine::Ref(&number), button = albumButton, landed = std::move(landed)] {
            if (number) number->Destroy();
            if (button) Dodi::ShowArrival(button->LevelRoot(), "");
            landed();
        });
}

void RewardFlights::BringFromStack(const ObjectLogic& item, Vector3 to, std::function<void()> landed) {
    Engine::SceneObject& cell = Object().AddChild("Cell");
    cell.SetPosition(OnWindow(*game, *this, to));
    Dodi::Fly(Object(), {.look = "flights/MergeFromStack",
                         .what = IconOf({item.Type, item.Stage()}),
                         .from = stackPanel->FlyTarget().Position(),
                         .to = &cell,
                         .landed = [cell = Engine::Ref(&cell), landed = std::move(landed)](int) {
                             if (cell) cell->Destroy();
                             landed();
                         }});
}

// --- a quest

void RewardFlights::PayQuest(const QuestsManager::Completion& completion) {
    const auto& times = config->FlyFromQuestsAnimationConfig;
    const Engine::Ref<QuestItem> quest = questPanel->Complete(completion, times.QuestPanelPlayRewardAnimationDelay);
    const QuestRewards& rewards = completion.Done.Stage.Rewards;
    float delay = times.GeneralStartDelay;
    for (const auto& [currency, amount] : {std::pair(CurrencyType::Cameras, rewards.CamerasRewardAmount),
                                           std::pair(CurrencyType::Energy, rewards.EnergyRewardAmount)}) {
        if (amount <= 0) continue;
        const Vector3 from = quest ? quest->LetGo(currency) : questPanel->Object().Position();
        const Engine::Sequence flight = FlyCurrency(currency, amount, from, delay, Source::Quest);
        if (currency == CurrencyType::Cameras && game->Board().Host.IsRewardWindowAvailable()) AwaitLevel(flight);
        delay += times.RewardsDelay;
    }
    if (!rewards.StackItemReward.empty())
        FlyPresents(rewards.StackItemReward, quest ? quest->LetGoOfPresent() : questPanel->Object().Position(),
                    times.ObjectsDelay);
    FlyItems(std::exchange(handedIn, {}), quest, [this, quest, rest = times.QuestPanelItemHideDelay] {
        Engine::CallAfter(rest, *this, [this, quest] {
            if (quest && questPanel) questPanel->Release(*quest);
        });
    });
}

void RewardFlights::FlyItems(const std::vector<HandedIn>& items, const Engine::Ref<QuestItem>& quest,
                             std::function<void()> done) {
    if (items.empty()) return done();
    float delay = 0;
    const auto toCome = std::make_shared<std::size_t>(items.size());
    for (const auto& [item, from, isFromRight] : items) {
        const Engine::Ref<TargetItem> target = quest ? quest->FindTarget(item) : nullptr;
        const auto departed = [game = game](int) {
            if (game) game->PlaySound("goal_done_fly_to_hud");
        };
        const auto landed = [self = Engine::Ref(this), quest, target, toCome, done](int) {
            if (!self) return;
            if (self->game) self->game->PlaySound("goal_done_land_in_hud");
            if (quest && target) quest->React(*target);
            if (--*toCome == 0) done();
        };
        Dodi::Fly(Object(), {.look = "flights/MergeHandedIn",
                             .what = IconOf(item),
                             .from = from,
                             .to = target ? &target->Object() : &questPanel->Object(),
                             .delay = delay,
                             .landed = landed,
                             .departed = departed,
                             .bend = isFromRight ? 1 : 0,
                             .isThere = true});
        delay += config->FlyFromQuestsAnimationConfig.ItemsDelay;
    }
}

// --- purchases

void RewardFlights::Reserve(const Purchase& received) {
    CurrencyStats &energy = game->Board().Energy, &coins = game->Board().Coins;
    energy.Reserve(std::min(received.Energy, energy.Amount()));
    coins.Reserve(std::min(received.Coins, coins.Amount())); // some may be spent already
}

void RewardFlights::ShowReceived(const Purchase& received) {
    Reserve(received);
    purchases.push_back(received);
}

auto RewardFlights::GroupGoods(const std::vector<Purchase>& bought) -> std::vector<ShowGoods> {
    std::vector<ShowGoods> goods;
    int energy = 0;
    std::vector<std::pair<KnownObjectInfo, int>> items;
    for (const Purchase& purchase : bought) {
        energy += purchase.Energy;
        for (const StackItemInfo& one : purchase.Items) {
            const KnownObjectInfo kind{one.Type, one.ObjectStage};
            const auto known = std::ranges::find(items, kind, &std::pair<KnownObjectInfo, int>::first);
            known == items.end() ? void(items.emplace_back(kind, 1)) : void(++known->second);
        }
    }
    if (energy > 0)
        goods.emplace_back([=, this](Vector3 place, float delay, float rest) {
            Await(FlyCurrency(CurrencyType::Energy, energy, place, delay, Source::Row, rest));
        });
    for (const auto& [item, count] : items)
        goods.emplace_back([=, this](Vector3 place, float delay, float rest) {
            PurchasedView& view = Engine::Copy(*purchasedView, &Object());
            view.Show(game->Board().Config, item, count);
            view.Object().SetPosition(place);
            view.Appear(config->PurchasedObjects, delay);
            const float leaves = delay + config->PurchasedObjects.AppearScaleXConfig.duration + rest;
            Await(FlyToStack(item, count, place, leaves));
            view.Object().DestroyAfter(leaves);
        });
    return goods;
}

/// Returns the place in the window where rewards appear; those of a new level do so where its window has shown them.
static Vector3 MiddleOf(bool isOfNewLevel) { return {0, isOfNewLevel ? -330.0f : 0, 0}; }

void RewardFlights::FlyPurchases(bool isCovered) {
    auto& canvas = Engine::PartOf<Engine::Canvas>(Object());
    if (!isCovered) canvas.ResetOwnOrder();
    const float delay = game->Board().Config.levelUpWindowRewardsApplyDelay;
    if (levelTakenAt && Engine::App().clock.Now() < *levelTakenAt + delay) return;
    const bool isOfNewLevel = std::exchange(levelTakenAt, {}).has_value();
    if (purchases.empty()) return;
    if (isCovered) canvas.SetOwnOrder(CurrencyBar::OverrideHudOrder);
    std::vector<Purchase> row;
    for (const Purchase& one : std::exchange(purchases, {})) {
        if (one.StandsInRow) {
            row.push_back(one);
            continue;
        }
        const Vector3 middle = MiddleOf(isOfNewLevel);
        const Vector3 aside(one.Energy > 0 && one.Coins > 0 ? 190 : 0, 0, 0);
        FlyCurrency(CurrencyType::Energy, one.Energy, Object().LocalToWorld(middle - aside), 0, Source::Middle);
        FlyCurrency(CurrencyType::Coins, one.Coins, Object().LocalToWorld(middle + aside), 0, Source::Middle);
    }
    isCovered ? void(purchases = std::move(row)) : ShowRow(row, isOfNewLevel);
}

void RewardFlights::ShowRow(const std::vector<Purchase>& bought, bool isOfNewLevel) {
    const std::vector<ShowGoods> goods = GroupGoods(bought);
    if (goods.empty()) return;
    const Vector3 middle = MiddleOf(isOfNewLevel);
    const auto& times = config->PurchasedObjects;
    constexpr int InARow = 5;
    const int count = static_cast<int>(goods.size()), rows = (count + InARow - 1) / InARow;
    const float shown =
        times.AppearDelay * static_cast<float>(count - 1) + times.AppearScaleXConfig.duration + times.ShownFor;
    // In seconds. The dimming appears while that of the shop, which has just been closed, is still fading out.
    constexpr float DimAfter = 0.1f, DimSeconds = 0.2f, BrightenSeconds = 0.3f;
    dim->SetAlpha(0);
    if (!isOfNewLevel)
        Engine::NewSequence()
            .Insert(DimAfter, Engine::FadeTo(*dim, times.Darkness, DimSeconds).SetEase(Engine::Ease::InOutSine))
            .Insert(shown, Engine::FadeTo(*dim, 0, BrightenSeconds))
            .TieTo(dim->Object());
    for (int i = 0; i < count; ++i) {
        const int row = i / InARow, inThisRow = std::min(InARow, count - row * InARow);
        const Vector3 place(times.Distance.x * (static_cast<float>(i % InARow) - static_cast<float>(inThisRow - 1) / 2),
                            times.Distance.y * (static_cast<float>(rows - 1) / 2 - static_cast<float>(row)), 0);
        const float rest = times.AppearDelay * static_cast<float>(count - 1 - i) + times.ShownFor +
                           times.FlyDelay * static_cast<float>(i);
        goods[std::size_t(i)](Object().LocalToWorld(middle + place), times.AppearDelay * static_cast<float>(i), rest);
    }
}

} // namespace MergeGame
