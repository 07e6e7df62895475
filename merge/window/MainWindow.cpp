#include "merge/window/MainWindow.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/window/Screen.h"

namespace MergeGame {

using Base::Vector2;
using Base::Vector3;

namespace {
constexpr Vector2 DesignedSize{1125, 2436};
/// Until what was handed in has come to its quest.
constexpr float ItemsFlySeconds = 0.45f;
} // namespace

void MainWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("coinsBar", coinsBar)("energyBar", energyBar)("albumButton", albumButton);
    f("questPanel", questPanel)("bottomPanel", bottomPanel)("stackPanel", stackPanel);
    f("closeButton", closeButton)("playButton", playButton)("notice", notice)("flights", flights);
    f("hand", hand);
}

void MainWindow::OnInitialize() {
    // Before the end of the main tutorial nothing leads away from the board.
    const auto forward = [this](auto& source, const Base::Signal<>& wish) {
        connections += source.Subscribe([this, &wish] {
            if (game && game->GameStarted() && game->Board().Host.IsMainTutorialCompleted()) wish.Raise();
        });
    };
    forward(closeButton->Clicked, OnExitRequest);
    forward(playButton->Clicked, OnMach3StartRequest);
    forward(albumButton->Pressed, OnEventScreenRequest);
    forward(coinsBar->Pressed, OnBankRequest);
    forward(energyBar->Pressed, OnEnergyRequest);
    forward(bottomPanel->BankRequested, OnBankRequest);
    notice->Object().SetActive(false);
    hand->SetActive(false);
    connections += Engine::App().screen.Changed.Subscribe([this] { FitScreen(); });
    FitScreen();
}

void MainWindow::FitScreen() {
    const Vector2 screen = Engine::App().screen.Size();
    const Base::Rect safe = Engine::App().screen.SafeArea();
    const float scale = std::min(1.0f, screen.y / screen.x * DesignedSize.x / DesignedSize.y);
    Engine::RectTransform& own = *Object().Rectangle();
    own.SetAnchors({safe.x / screen.x, safe.y / screen.y}, {safe.Max().x / screen.x, safe.Max().y / screen.y});
    Object().SetLocalScale({scale, scale, 1});
    const Vector2 room = Vector2(safe.width, safe.height) * (DesignedSize.x / screen.x);
    own.SetExtraSize(room * (1 / scale - 1));
}

Vector3 MainWindow::OnBoard(Vector3 place) const {
    const Engine::View board = game->Camera().GetView();
    const Vector3 seen = Engine::ViewOf(Object().Get<Engine::Canvas>()->GetCamera()).WorldToViewport(place);
    return board.ViewportToWorld({seen.x, seen.y, board.DepthOf(game->View().Object().Position())});
}

Vector3 MainWindow::OnWindow(Vector3 placeOnBoard) const {
    const Engine::View window = Engine::ViewOf(Object().Get<Engine::Canvas>()->GetCamera());
    const Vector3 seen = game->Camera().GetView().WorldToViewport(placeOnBoard);
    return window.ViewportToWorld({seen.x, seen.y, window.DepthOf(Object().Position())});
}

void MainWindow::SetGame(MergeController& newGame) {
    game = &newGame;
    news.Clear();
    game->ReleaseReserved(); // nobody has seen it come
    questPanel->Show(*game);
    bottomPanel->Show(*game);
    stackPanel->Show(*game);
    news += game->Board().Refused.Subscribe([this](Refusal refusal) { ShowRefusal(refusal); });
    news += game->Quests().QuestFinished.Subscribe([this](auto& completion) { FlyRewards(completion); });
    const auto bought = [this](const Purchase& purchase) { FlyPurchase(purchase); };
    news += game->Bank().Delivered.Subscribe(bought);
    news += game->EnergyOffer().Bought.Subscribe(bought);
    news += game->SpecialOffer().Bought.Subscribe(bought);
    // The board may outlive this window.
    const auto self = Engine::Ref(this);
    game->View().placeForHandedIn = [self](const ObjectLogic& item) {
        return self ? self->OnBoard(self->questPanel->PlaceFor(item)) : Vector3();
    };
    game->View().placeOfStack = [self] { return self ? self->OnBoard(self->stackPanel->FlyTarget()) : Vector3(); };
}

void MainWindow::Update() {
    if (!game || !game->GameStarted()) return;
    const BoardLogic& board = game->Board();
    coinsBar->SetValue(board.Coins.Amount());
    energyBar->SetValue(board.Energy.Amount(), board.Host.MaximalEnergy(), board.Host.SecondsToRestoreEnergy());
    albumButton->SetValue(board.Cameras.Amount());
    MoveHand();
}

std::optional<Vector3> MainWindow::FindPlaceToTap() const {
    constexpr int QuestsWithHand = 8, QuestsWithGenerator = 10;
    const QuestsManager& quests = game->Quests();
    const auto& active = quests.ActiveQuests();
    if (!game->Board().Host.IsMainTutorialCompleted()) return {};
    if (quests.PassedQuestsCount() < QuestsWithHand && active.size() == 1 && active.front().IsReady)
        return questPanel->PlaceToComplete(active.front().ChainID());
    const ObjectLogic* const generator = game->Hints().GeneratorToTap();
    if (!generator || quests.PassedQuestsCount() >= QuestsWithGenerator) return {};
    const ObjectView* const view = game->View().ViewOf(*generator);
    return view ? std::optional(OnWindow(view->Object().Position())) : std::nullopt;
}

void MainWindow::MoveHand() {
    const auto place = FindPlaceToTap();
    if (place) hand->SetPosition(*place);
    if (place.has_value() == hand->IsActive()) return;
    hand->SetActive(place.has_value());
    Engine::App().tweens.KillAll(*hand);
    if (!place) return;
    // Two taps and a rest.
    hand->SetLocalScale(Vector3::One);
    const auto press = [this] {
        return Engine::ScaleTo(*hand, {0.82f, 0.82f, 1}, 0.16f).SetLoops(2, Engine::Loop::BackAndForth);
    };
    Engine::NewSequence()
        .AppendPause(0.3f)
        .Append(press())
        .Append(press())
        .AppendPause(0.6f)
        .SetLoops(-1)
        .SetTag(*hand)
        .TieTo(*hand);
}

void MainWindow::ShowRefusal(Refusal refusal) {
    static const std::map<Refusal, const char*> terms{
        {Refusal::NoSpace, "merge_no_space"},          {Refusal::Charging, "merge_charging"},
        {Refusal::CanNotMerge, "merge_can_not_merge"}, {Refusal::NothingToAccelerate, "merge_nothing_to_accelerate"},
        {Refusal::OutOfEnergy, "merge_out_of_energy"}, {Refusal::LevelTooLow, "merge_open_by_merging"}};
    notice->SetText(Engine::App().languages.GetLocalizedText(terms.at(refusal)));
    Engine::SceneObject& object = notice->Object();
    auto& group = object.GetOrAdd<Engine::CanvasGroup>();
    object.SetActive(true);
    object.SetLocalScale({0.6f, 0.6f, 1});
    group.SetAlpha(1);
    Engine::App().tweens.KillAll(object);
    Engine::ScaleTo(object, Vector3::One, 0.25f).SetEase(Engine::Ease::OutBack).SetTag(object);
    Engine::Animate(group, &Engine::CanvasGroup::Alpha, &Engine::CanvasGroup::SetAlpha, 0.0f, 0.4f)
        .SetDelay(1.4f)
        .SetTag(object)
        .OnComplete([object = Engine::Ref(&object)] {
            if (object) object->SetActive(false);
        });
    if (refusal == Refusal::OutOfEnergy) OnEnergyRequest.Raise();
}

void MainWindow::FlyCurrency(CurrencyStats BoardLogic::* currency, int amount, CurrencyBar& bar, Vector3 from,
                             float delay) {
    if (amount <= 0) return;
    FlyIcons(*flights, bar.Picture(), from, bar.FlyTarget(), amount, delay,
             [self = Engine::Ref(this), bar = Engine::Ref(&bar), currency](int portion) {
                 // The game may have ended before they land; then nothing is reserved any more.
                 if (!self || !self->game || !self->game->GameStarted()) return;
                 (self->game->Board().*currency).ReleaseReservedAmount(portion);
                 bar->PlayFillPortion();
             });
}

void MainWindow::FlyToStack(ObjectType type, int stage, Vector3 from, float delay) {
    const MainConfig& config = game->Board().Config;
    const ObjectStagesConfig* const chain = config.Find(type);
    if (!chain) return;
    auto picture = Engine::App().content.Load<Engine::Sprite>(chain->GetSkinsData(stage, config.SkinType).icon);
    FlyIcons(*flights, std::move(picture), from, stackPanel->FlyTarget(), 1, delay,
             [self = Engine::Ref(this), type, stage](int) {
                 if (self && self->game && self->game->GameStarted()) self->game->Stack().ReleaseReserved(type, stage);
             });
}

void MainWindow::FlyRewards(const QuestsManager::Completion& completion) {
    const QuestRewards& rewards = completion.Done.Stage.Rewards;
    const Vector3 from = questPanel->PlaceOf(completion.Done.ChainID());
    questPanel->Keep(completion.Done.ChainID(), ItemsFlySeconds + 0.1f);
    FlyCurrency(&BoardLogic::Energy, rewards.EnergyRewardAmount, *energyBar, from, ItemsFlySeconds);
    FlyCurrency(&BoardLogic::Cameras, rewards.CamerasRewardAmount, *albumButton, from, ItemsFlySeconds);
    for (const QuestTarget& item : rewards.StackItemReward) FlyToStack(item.Type, item.Stage, from, ItemsFlySeconds);
}

void MainWindow::FlyPurchase(const Purchase& purchase) {
    const Vector3 from = Object().Position();
    FlyCurrency(&BoardLogic::Energy, purchase.Energy, *energyBar, from, 0);
    FlyCurrency(&BoardLogic::Coins, purchase.Coins, *coinsBar, from, 0);
    float delay = 0;
    for (const StackItemInfo& item : purchase.Items) FlyToStack(item.Type, item.ObjectStage, from, delay += 0.15f);
}

void RegisterWindow(Engine::Content& content) {
    content.components.Add<MainWindow, CurrencyBar, StackPanel, BottomPanel, QuestPanel, QuestItem, TargetItem>();
}

} // namespace MergeGame
