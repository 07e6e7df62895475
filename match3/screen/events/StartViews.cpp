/*
 * Shows what happens around the start of a level: the board and panels move in along curves, an
 * event window opens, a gift of extra moves flies to the counter, and pieces appear or fly to
 * their cells. The views wait for events of their rules. The window and the gift answer with
 * commands to the game controller, while a flying piece releases the lock that came with its
 * event. The opening animation runs frame by frame and holds back move hints until the player has
 * control.
 */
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
#include "match3/screen/goals/GoalsPanelControl.h"
#include "match3/screen/goals/GoalsView.h"
#include "match3/screen/windows/GameUiContract.h"
#include "match3/screen/windows/UIWindowSorter.h"
#include "match3/screen/windows/WindowFactories.h"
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
    // No value means that the animation has not started; ApplyAnimation() then holds everything at
    // time 0 of the curves.
    seconds.reset();
    auto* ui = Context().GetCustomObject<IMatch3GameUI>();
    // After this return `entries` is empty, which the rest of the view takes as "nothing to
    // animate".
    if (!ui || GetBoard().IsGameplayStarted()) return;
    hintsBlocker = std::make_shared<ReleasableLock>();
    GetBoard().GetComponent<IMoveHintBoardComponent>()->BlockHints(hintsBlocker);
    const Data& data = IsBankLevel(GetBoard()) ? bank : common;
    Engine::SceneObject& board = Owner().Game().Object();
    // The board must stay the first entry: BoardPlaced corrects entries[0], and the fixed root
    // takes its position from the front. A null panel marks the entry that moves by local
    // position.
    entries.push_back({&board, nullptr, &data.board, board.LocalPosition()});
    // Pieces that opt out of the animation, and the bank tilemap below, leave the moving board for
    // a root that stands still.
    for (auto* view : board.GetAllBelow<CellObjectView>())
        if (dynamic_cast<IIgnorePreGameAnimation*>(view)) DetachFromBoard(view->Object());
    DetachFromBoard(Context().BankTilemapController().Object());
    const auto add = [this](auto* panel, const PreGameAnimationData& animation) {
        // The anchored position stays right if the size of the screen changes meanwhile.
        if (panel)
            entries.push_back({panel->Root(), panel, &animation, panel->Root()->Rectangle()->AnchoredPosition()});
    };
    add(ui->GetGoalsPanel(), data.goals);
    add(ui->GetBoostersPanel(), data.boosters);
    // Applied right away, so that the board and panels are at their starting offsets before the
    // first update.
    ApplyAnimation();
    // The board has just been put in its resting place, so its present position is the new end
    // point. Applying the animation again restores the offset within the same call. After the end
    // there is no entry left to correct.
    modelEvents += Context().BoardPlaced.Subscribe([this] {
        if (entries.empty()) return;
        entries[0].finalPosition = entries[0].object->LocalPosition();
        ApplyAnimation();
    });
    modelEvents += Rule().AnimationStarted.Subscribe([this] {
        seconds = 0;
        Context().Play("PreGameFieldOpen");
    });
    modelEvents += Rule().AnimationEnded.Subscribe([this] { Finish(); });
}

void PreGameAnimationView::DetachFromBoard(Engine::SceneObject& object) {
    Engine::SceneObject& board = Owner().Game().Object();
    // Created for the first detached object and shared by the rest. It sits beside the board with
    // the same rotation and scale, and ApplyAnimation() gives it the board's final position, so it
    // stands in for the board at rest.
    if (!fixedRoot) {
        fixedRoot = board.Parent() ? &board.Parent()->AddChild("Still") : &Engine::App().scenes.Add("Still");
        fixedRoot->SetLocalRotation(board.LocalRotation());
        fixedRoot->SetLocalScale(board.LocalScale());
    }
    // The parent has to be noted before SetParent() replaces it. Keeping the local transform
    // leaves the object's place relative to its root unchanged.
    detachedObjects.emplace_back(&object, object.Parent());
    object.SetParent(fixedRoot.Get(), Engine::Keep::Local);
}

void PreGameAnimationView::ReattachToBoard() {
    // The exchange empties the list first, so a second call moves nothing. Pairs whose object or
    // parent has gone are skipped. The fixed root is destroyed only after the objects have left
    // it.
    for (auto& [object, parent] : std::exchange(detachedObjects, {}))
        if (object && parent) object->SetParent(parent.Get(), Engine::Keep::Local);
    if (fixedRoot) fixedRoot->Destroy();
    fixedRoot = nullptr;
}

void PreGameAnimationView::ApplyAnimation() {
    const float time = seconds.value_or(0);
    // front() is valid here: the fixed root is made after the first entry has been added, and
    // removed in Finish() before the entries are cleared.
    if (fixedRoot) fixedRoot->SetLocalPosition(entries.front().finalPosition);
    for (const Entry& entry : entries) {
        if (!entry.object) continue;
        // The curve scales the offset from the end point. With a maxOffset of 10 upwards and a
        // curve value of 0.3, the object is 3 above its final place; at 0 it has arrived.
        const Vector3 position = entry.finalPosition + entry.data->maxOffset * entry.data->moveCurve.At(time);
        const float alpha = entry.data->opacityCurve.At(time);
        if (entry.panel) {
            entry.object->Rectangle()->SetAnchoredPosition(position.XY());
            entry.panel->SetAlpha(alpha);
            continue;
        }
        entry.object->SetLocalPosition(position);
        // The board has no opacity of its own here, so its curve drives the background of the main
        // camera.
        if (auto* main = MainCamera::Instance()) main->CanvasBackgroundView().SetAlpha(alpha);
    }
}

void PreGameAnimationView::OnUpdate(DeltaTime dTime) {
    BoardComponentView::OnUpdate(dTime);
    if (entries.empty()) {
        // Hints stay blocked after the animation for as long as the input is locked, so this is
        // asked again on each update until the lock is gone.
        if (hintsBlocker && !GetBoard().GetComponent<IUserInputLockBoardComponent>()->IsLocked()) UnblockHints();
        return;
    }
    if (seconds) *seconds += dTime.FloatSeconds();
    ApplyAnimation();
}

void PreGameAnimationView::Finish() {
    seconds = std::numeric_limits<float>::max(); // the end of all curves
    ApplyAnimation();
    // Comes after the last ApplyAnimation(), when the board is in its final place, so the detached
    // objects do not jump as they return to it.
    ReattachToBoard();
    entries.clear();
}

void PreGameAnimationView::UnblockHints() {
    // The exchange makes sure that the lock is released once at most, though both OnUpdate() and
    // OnBeforeDestroy() may get here.
    if (const auto lock = std::exchange(hintsBlocker, nullptr)) lock->Release();
}

void PreGameAnimationView::OnBeforeDestroy() {
    // If the view goes away in the middle of the animation, the board and panels still end up in
    // place and the hints are unblocked. After a normal end this call changes nothing.
    Finish();
    UnblockHints();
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
    // The tween is kept so that OnBeforeDestroy() can cancel a command that is still waiting.
    pendingCommands.push_back(Engine::CallAfter(seconds, *this, send).SetUnscaled());
}

void PersonalRewardView::ShowMoves(int count) {
    using Update = UpdateLoseObjectiveCommand;
    // Both delays count from now, not one after the other. With delays of 2 and 3 seconds the
    // moves are added at 2 and the reward is consumed at 3.
    SendAfter(additionalMovesDelaySeconds,
              std::make_shared<Update>(Update::UpdateTypes::Add, count, Update::Reason::Reward));
    const auto* guide = GetBoard().GetComponent<IGuideBoardComponent>();
    SendAfter(guide && guide->HasTutorial() ? additionalMovesAnimationDurationSecondsBeforeGuide
                                            : additionalMovesAnimationDurationSeconds,
              std::make_shared<PersonalRewardConsumeCommand>());

    const auto* goals = Owner().GetBoardComponent<GoalsView>();
    const Engine::SceneObject* counter = goals ? goals->MovesCounter() : nullptr;
    // The commands are already scheduled at this point, so the player gets the moves even when
    // there is no text or counter to show them with.
    if (!moves || !counter || !Context().UiRootCanvas) return;
    flyingText = &Engine::Copy(*moves, &Context().UiRootCanvas->Object());
    flyingText->SetText("+" + std::to_string(count));
    Engine::SceneObject& text = flyingText->Object();
    // One above the goals panel, so that the text is drawn over the counter it flies to.
    text.Add<UIWindowSorter>().SetOrder(UIWindowOrderCollection::GetOrder(IGoalsPanel::Name) + 1);
    Engine::PopIn(text, 0.35f).TieTo(text);
    // The text arrives when the moves are added.
    const Dodi::TweenConfig flight(0.5f, "InQuad", additionalMovesDelaySeconds - 0.5f);
    flight.Scale(text, 0.4f).TieTo(text);
    flight.Run(Engine::MoveTo(text, counter->Position(), flight.duration)).TieTo(text).OnComplete([this] {
        flyingText->Object().Destroy();
        Context().Play("AdditionalMovesCounterAdded");
    });
    Context().Play("AdditionalMovesSpawned");
}

void PersonalRewardView::OnBeforeDestroy() {
    // A waiting command uses this view's context, so it must not fire once the view is gone.
    for (Engine::Tween& command : std::exchange(pendingCommands, {})) command.Kill();
    if (flyingText) flyingText->Object().Destroy();
    BoardComponentView::OnBeforeDestroy();
}

// --- CellObjectIssuanceView

void CellObjectIssuanceView::OnInit() {
    // The result may be null for a piece without a view, so each use below checks it.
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
            // The same duration times the flight and the action below, so the lock opens as the
            // piece lands.
            if (view) view->FlyIn(Owner().CellPositionToViewPosition(from), flight, flight.Duration());
            if (!lock) return;
            // With no view there is no action to wait for, and the lock would otherwise stay
            // closed.
            if (!view) return lock->Release();
            // The lock is released when the action ends, or is dropped because the piece has been destroyed.
            const std::shared_ptr<void> releaser(nullptr, [lock](void*) { lock->Release(); });
            // The action's copy of `releaser` outlives this handler, and the deleter runs when the
            // last copy goes, even though the pointer is null. That is why the action itself has
            // nothing to do.
            view->ActionScheduler.AddAction("landing", flight.Duration(), [releaser] {});
        });
}

} // namespace Puzzle::Match3
