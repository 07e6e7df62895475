#include "match3/screen/events/StartViews.h"

#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/text/Text.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectTransform.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/matching/MoveHint.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/rules/playing/UserInputLock.h"
#include "match3/screen/boosters/BoostersPanelControl.h"
#include "match3/screen/goals/GoalsView.h"
#include "match3/screen/windows/GameUiContract.h"
#include "match3/view/animation/DefaultAnimations.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/board/IgnorePreGameAnimation.h"
#include "match3/view/board/MainCamera.h"
#include "match3/view/board/TilemapController.h"
#include "match3/view/pieces/CellObjectView.h"
#include "widgets/TweenConfig.h"

#include <limits>
#include <utility>

namespace Puzzle::Match3 {

using Base::Vector3;

// --- PreGameAnimationView

void PreGameAnimationView::OnInit() {
    entries.clear();
    seconds.reset();
    auto* ui = Context().GetCustomObject<IMatch3GameUI>();
    if (!ui || GetBoard().IsGameplayStarted()) return;
    holdsHints = std::make_shared<ReleasableLock>();
    GetBoard().GetComponent<IMoveHintBoardComponent>()->BlockHints(holdsHints);
    const Data& data = IsBankLevel(GetBoard()) ? bank : common;
    Engine::SceneObject& board = Owner().Game().Object();
    entries.push_back({&board, nullptr, &data.board, board.LocalPosition()});
    for (auto* view : board.GetAllBelow<CellObjectView>())
        if (dynamic_cast<IIgnorePreGameAnimation*>(view)) LiftOut(view->Object());
    LiftOut(Context().BankTilemapController().Object());
    const auto add = [this](auto* panel, const PreGameAnimationData& how) {
        // The anchored position stays right if the size of the screen changes meanwhile.
        if (panel) entries.push_back({panel->Root(), panel, &how, panel->Root()->Rectangle()->AnchoredPosition()});
    };
    add(ui->GetGoalsPanel(), data.goals);
    add(ui->GetBoostersPanel(), data.boosters);
    Place();
    modelEvents += Context().BoardPlaced.Subscribe([this] {
        if (entries.empty()) return;
        entries[0].home = entries[0].object->LocalPosition();
        Place();
    });
    modelEvents += Rule().AnimationStarted.Subscribe([this] {
        seconds = 0;
        Context().Play("PreGameFieldOpen");
    });
    modelEvents += Rule().AnimationEnded.Subscribe([this] { Finish(); });
}

void PreGameAnimationView::LiftOut(Engine::SceneObject& object) {
    Engine::SceneObject& board = Owner().Game().Object();
    if (!still) {
        still = board.Parent() ? &board.Parent()->AddChild("Still") : &Engine::App().scenes.Add("Still");
        still->SetLocalRotation(board.LocalRotation());
        still->SetLocalScale(board.LocalScale());
    }
    lifted.emplace_back(&object, object.Parent());
    object.SetParent(still.Get(), Engine::Keep::Local);
}

void PreGameAnimationView::PutBack() {
    for (auto& [object, parent] : std::exchange(lifted, {}))
        if (object && parent) object->SetParent(parent.Get(), Engine::Keep::Local);
    if (still) still->Destroy();
    still = nullptr;
}

void PreGameAnimationView::Place() {
    const float time = seconds.value_or(0);
    if (still) still->SetLocalPosition(entries.front().home);
    for (const Entry& entry : entries) {
        if (!entry.object) continue;
        const Vector3 place = entry.home + entry.data->maxOffset * entry.data->moveCurve.At(time);
        const float alpha = entry.data->opacityCurve.At(time);
        if (entry.panel) {
            entry.object->Rectangle()->SetAnchoredPosition(place.XY());
            entry.panel->SetAlpha(alpha);
            continue;
        }
        entry.object->SetLocalPosition(place);
        if (auto* main = MainCamera::Instance()) main->CanvasBackgroundView().SetAlpha(alpha);
    }
}

void PreGameAnimationView::OnUpdate(DeltaTime dTime) {
    BoardComponentView::OnUpdate(dTime);
    if (entries.empty()) {
        if (holdsHints && !GetBoard().GetComponent<IUserInputLockBoardComponent>()->IsLocked()) LetHintsCome();
        return;
    }
    if (seconds) *seconds += dTime.FloatSeconds();
    Place();
}

void PreGameAnimationView::Finish() {
    seconds = std::numeric_limits<float>::max();
    Place();
    PutBack();
    entries.clear();
}

void PreGameAnimationView::LetHintsCome() {
    if (const auto lock = std::exchange(holdsHints, nullptr)) lock->Release();
}

void PreGameAnimationView::OnBeforeDestroy() {
    Finish();
    LetHintsCome();
    BoardComponentView::OnBeforeDestroy();
}

// --- PvpEventView, PersonalRewardView

void PvpEventView::OnInit() {
    modelEvents += Rule().Show.Subscribe([this] {
        if (auto* ui = Context().GetCustomObject<IMatch3GameUI>())
            ui->ShowPvpEventWindow(
                [this] { Context().GameController().Action(std::make_shared<PvpEventCompleteCommand>()); });
    });
}

void PersonalRewardView::Describe(Base::Fields& f) {
    FIELDS(f, moves, additionalMovesDelaySeconds, additionalMovesAnimationDurationSeconds,
           additionalMovesAnimationDurationSecondsBeforeGuide);
}

void PersonalRewardView::OnInit() {
    modelEvents += Rule().Show.Subscribe([this](int count) { ShowMoves(count); });
}

void PersonalRewardView::SendAfter(float seconds, std::shared_ptr<const ICommand> command) {
    const auto send = [this, command = std::move(command)] { Context().GameController().Action(command); };
    answers.push_back(Engine::CallAfter(seconds, *this, send).SetUnscaled());
}

void PersonalRewardView::ShowMoves(int count) {
    using Update = UpdateLoseObjectiveCommand;
    SendAfter(additionalMovesDelaySeconds,
              std::make_shared<Update>(Update::UpdateTypes::Add, count, Update::Reason::Reward));
    const auto* guide = GetBoard().GetComponent<IGuideBoardComponent>();
    SendAfter(guide && guide->HasTutorial() ? additionalMovesAnimationDurationSecondsBeforeGuide
                                            : additionalMovesAnimationDurationSeconds,
              std::make_shared<PersonalRewardConsumeCommand>());

    const auto* goals = Owner().GetBoardComponent<GoalsView>();
    const Engine::SceneObject* counter = goals ? goals->MovesCounter() : nullptr;
    if (!moves || !counter || !Context().UiRootCanvas) return;
    shown = &Engine::Copy(*moves, &Context().UiRootCanvas->Object());
    shown->SetText("+" + std::to_string(count));
    Engine::SceneObject& text = shown->Object();
    Engine::PopIn(text, 0.35f).TieTo(text);
    // The text arrives when the moves are added.
    const Dodi::TweenConfig flight(0.5f, "InQuad", additionalMovesDelaySeconds - 0.5f);
    flight.Scale(text, 0.4f).TieTo(text);
    flight.Run(Engine::MoveTo(text, counter->Position(), flight.duration)).TieTo(text).OnComplete([this] {
        shown->Object().Destroy();
        Context().Play("AdditionalMovesCounterAdded");
    });
    Context().Play("AdditionalMovesSpawned");
}

void PersonalRewardView::OnBeforeDestroy() {
    for (Engine::Tween& answer : std::exchange(answers, {})) answer.Kill();
    if (shown) shown->Object().Destroy();
    BoardComponentView::OnBeforeDestroy();
}

// --- CellObjectIssuanceView

void CellObjectIssuanceView::OnInit() {
    const auto find = [this](const ICellObject& piece) { return Owner().FindView<CellObjectView>(&piece); };
    modelEvents += Rule().CellObjectSpawnedObserver.Subscribe([find](const ICellObject& piece) {
        if (CellObjectView* view = find(piece)) view->PreGameSpawn();
    });
    modelEvents += Rule().CellObjectSpawnedFromPosition.Subscribe(
        [this, find](const ICellObject& piece, CellPosition from, const std::shared_ptr<ReleasableLock>& lock) {
            const DefaultAnimations& animations = *Context().Animations;
            const auto* chip = dynamic_cast<const IChipCellObject*>(&piece);
            const bool isShot = chip && chip->UseCustomFlyAnimation();
            const ArchedFlight& flight = isShot ? animations.cannonFlight : animations.boosterFlight;
            CellObjectView* view = find(piece);
            if (view) view->FlyIn(Owner().CellPositionToViewPosition(from), flight, flight.Duration());
            if (!lock) return;
            if (!view) return lock->Release();
            // The lock is released when the action ends, or is dropped because the piece has been destroyed.
            const std::shared_ptr<void> held(nullptr, [lock](void*) { lock->Release(); });
            view->ActionScheduler.AddAction("landing", flight.Duration(), [held] {});
        });
}

} // namespace Puzzle::Match3
