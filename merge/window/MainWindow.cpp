#include "merge/window/MainWindow.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/motion/Moves.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/CanvasGroup.h"

namespace MergeGame {

using Base::Vector3;

namespace {
/// Until what was handed in has come to its quest.
constexpr float ItemsFlySeconds = 0.45f;
} // namespace

void MainWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("coinsBar", coinsBar)("energyBar", energyBar)("albumButton", albumButton);
    f("questPanel", questPanel)("bottomPanel", bottomPanel)("stackPanel", stackPanel);
    f("closeButton", closeButton)("playButton", playButton)("notice", notice)("flights", flights);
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
}

Vector3 MainWindow::OnBoard(Vector3 place) const {
    const Engine::View board = game->Camera().GetView();
    const Vector3 seen = Engine::ViewOf(Object().Get<Engine::Canvas>()->GetCamera()).WorldToViewport(place);
    return board.ViewportToWorld({seen.x, seen.y, board.DepthOf(game->View().Object().Position())});
}

void MainWindow::SetGame(MergeController& newGame) {
    game = &newGame;
    news.Clear();
    questPanel->Show(*game);
    bottomPanel->Show(*game);
    stackPanel->Show(*game);
    news += game->Board().Refused.Subscribe([this](Refusal refusal) { ShowRefusal(refusal); });
    news += game->Quests().QuestFinished.Subscribe([this](auto& completion) { FlyRewards(completion); });
    game->View().placeForHandedIn = [this](const ObjectLogic& item) { return OnBoard(questPanel->PlaceFor(item)); };
    game->View().placeOfStack = [this] { return OnBoard(stackPanel->FlyTarget()); };
}

void MainWindow::Update() {
    if (!game || !game->GameStarted()) return;
    const BoardLogic& board = game->Board();
    coinsBar->SetValue(board.Coins.Amount());
    energyBar->SetValue(board.Energy.Amount(), board.Host.MaximalEnergy(), board.Host.SecondsToRestoreEnergy());
    albumButton->SetValue(board.Cameras.Amount());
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

void MainWindow::FlyRewards(const QuestsManager::Completion& completion) {
    const QuestRewards& rewards = completion.Done.Stage.Rewards;
    const Vector3 from = questPanel->PlaceOf(completion.Done.ChainID());
    questPanel->Keep(completion.Done.ChainID(), ItemsFlySeconds + 0.1f);
    // The game may have ended before they land; then nothing is reserved any more.
    const auto release = [self = Engine::Ref(this)](auto&& act) {
        return [self, act](int portion) {
            if (self && self->game && self->game->GameStarted()) act(*self, portion);
        };
    };
    if (rewards.EnergyRewardAmount > 0)
        FlyIcons(*flights, "merge/Bolt", from, energyBar->FlyTarget(), rewards.EnergyRewardAmount, ItemsFlySeconds,
                 release([](MainWindow& window, int portion) {
                     window.game->Board().Energy.ReleaseReservedAmount(portion);
                     window.energyBar->PlayFillPortion();
                 }));
    if (rewards.CamerasRewardAmount > 0)
        FlyIcons(*flights, "merge/Camera", from, albumButton->FlyTarget(), rewards.CamerasRewardAmount, ItemsFlySeconds,
                 release([](MainWindow& window, int portion) {
                     window.game->Board().Cameras.ReleaseReservedAmount(portion);
                     window.albumButton->PlayFillPortion();
                 }));
    for (const QuestTarget& item : rewards.StackItemReward)
        if (const ObjectStagesConfig* chain = game->Board().Config.Find(item.Type))
            FlyIcons(*flights, chain->GetSkinsData(item.Stage, game->Board().Config.SkinType).icon, from,
                     stackPanel->FlyTarget(), 1, ItemsFlySeconds, release([item](MainWindow& window, int) {
                         window.game->Stack().ReleaseReserved(item.Type, item.Stage);
                     }));
}

void RegisterWindow(Engine::Content& content) {
    content.components.Add<MainWindow, CurrencyBar, StackPanel, BottomPanel, QuestPanel, QuestItem, TargetItem>();
}

} // namespace MergeGame
