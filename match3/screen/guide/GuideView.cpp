/*
 * Shows the steps of a tutorial: dims the screen around the subject, places arrow, hand and speech
 * bubble, and plays the hint. Signals of the rules drive it: an activated step goes to
 * StartStep(), or waits in `nextStep` while another one is open. CloseStep() hides the helpers and
 * fades out; the end of that fade calls FinishStep(), which clears `subject` and starts the
 * waiting step. In between, OnUpdate() keeps everything in line with the board and the panels. The
 * methods that show a step need `subject` to be set.
 */
#include "match3/screen/guide/GuideView.h"

#include "engine/scene/Copy.h"
#include "engine/ui/RectTransform.h"
#include "match3/rules/boosters/JesterCap.h"
#include "match3/rules/matching/MoveHint.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/screen/goals/SkeletonCharacterAnimator.h"
#include "match3/screen/guide/TutorialArrow.h"
#include "match3/screen/windows/GameUiContract.h"
#include "match3/screen/windows/UIWindowSorter.h"
#include "match3/screen/windows/WindowControls.h"
#include "match3/screen/windows/WindowFactories.h"
#include "match3/view/animation/Vectors.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/board/MoveHintView.h"
#include "match3/view/board/SortingLayers.h"
#include "match3/view/board/TilemapController.h"
#include "match3/view/bonuses/SeekerViews.h"
#include "match3/view/pieces/CellObjectView.h"

#include <utility>

namespace Puzzle::Match3 {

using Base::Vector2;
namespace Ids = GuideStepDataIds;

void GuideBoardComponentView::Describe(Base::Fields& f) { FIELDS(f, fadeTemplate, narratorOffset, arrowTemplate); }

void GuideBoardComponentView::OnInit() {
    // Without a tutorial nothing is created or subscribed. `subject` then stays empty, which makes
    // OnUpdate() return early.
    if (Context().IsEditor() || !Rule().HasTutorial()) return;
    fade = &Engine::Copy(*fadeTemplate, &Context().UiRootCanvas->Object());
    fade->Dispose();
    // One below the arrow, which gets the narrator's order further down, so that the arrow is not
    // dimmed.
    fade->Object().GetOrAdd<UIWindowSorter>().SetOrder(
        UIWindowOrderCollection::GetOrder(ITutorialNarratorPresenter::Name) - 1);
    modelEvents += fade->FadeInFinished.Subscribe([this] { RaiseSeekers(); });
    modelEvents += fade->FadeOutFinished.Subscribe([this] { FinishStep(); });
    modelEvents += fade->FadeClick.Subscribe([this](bool isBesideHoles, bool) {
        Context().GameController().Action(std::make_shared<ClickTutorialCommand>(isBesideHoles));
    });
    arrow = &Engine::Copy(*arrowTemplate, &Context().UiRootCanvas->Object());
    arrow->Hide();
    arrow->Object().GetOrAdd<UIWindowSorter>().SetOrder(
        UIWindowOrderCollection::GetOrder(ITutorialNarratorPresenter::Name));
    // Without the factory there is no narrator and no finger, so both are tested before each use.
    if (auto* windows = Context().GetCustomObject<IUIWindowFactory>()) {
        narrator = windows->Construct<ITutorialNarratorPresenter>();
        finger = windows->Construct<ITutorialFingerPresenter>();
        if (narrator) narrator->Hide();
        if (finger) finger->Hide();
    }

    // Hints are blocked from the start, not just during steps, until the tutorial finishes.
    BlockHints();
    modelEvents += Rule().ActivateGuideStep.Subscribe([this](const GuideStepProcessor& step) {
        if (!subject) return StartStep(step);
        // Stored before CloseStep(), which may reach FinishStep() at once if the dimming is not
        // visible. If further steps arrive during the fade-out, the last one wins.
        nextStep = &step;
        CloseStep();
    });
    modelEvents += Rule().TutorialStepFinished.Subscribe([this] { CloseLastStep(); });
    // Closes the step when the shuffle begins: its button is gone, though the rules may end the step only after the
    // shuffle.
    modelEvents += GetBoard().GetComponent<IJesterCapBoosterBoardComponent>()->Activated.Subscribe([this] {
        if (subject && subject->Is(Ids::BoosterShuffleApply)) CloseStep();
    });
    modelEvents += Rule().TutorialFinished.Subscribe([this] {
        CloseLastStep();
        UnblockHints();
    });
}

void GuideBoardComponentView::OnUpdate(DeltaTime dTime) {
    BoardComponentView::OnUpdate(dTime);
    // While a step closes, its holes stay as they are and fade out with the dimming.
    if (!subject || isClosing) return;
    HideBehindWindows();
    // Updating hidden parts would show the arrow again, over the window that covers them.
    if (hiddenObjects.empty()) UpdateStepView();
}

void GuideBoardComponentView::HideBehindWindows() {
    const auto* ui = Context().GetCustomObject<IMatch3GameUI>();
    const bool isCovered = ui && ui->IsWindowOpen();
    const bool isHidden = !hiddenObjects.empty();
    // Acts only when a window has opened or closed since the last change, not in each frame in
    // between.
    if (isCovered == isHidden) return;
    for (const auto& object : std::exchange(hiddenObjects, {}))
        if (object) object->SetActive(true);
    if (!isCovered) return;
    for (Engine::SceneObject* object : {&fade->Object(), &arrow->Object(), narrator ? narrator->Root() : nullptr,
                                        finger ? finger->Root() : nullptr}) {
        // Parts that are inactive already are not remembered, so closing the window does not bring
        // up an arrow or a hand that the step does not use.
        if (!object || !object->IsActive()) continue;
        object->SetActive(false);
        hiddenObjects.emplace_back(object);
    }
}

void GuideBoardComponentView::OnBeforeDestroy() {
    UnblockHints();
    if (narrator) narrator->Destroy();
    if (finger) finger->Destroy();
    if (fade) fade->Object().Destroy();
    if (arrow) arrow->Object().Destroy();
    raisedPieces.clear();
    raisedSeekers.clear();
    subject.reset();
    nextStep = nullptr;
    BoardComponentView::OnBeforeDestroy();
}

void GuideBoardComponentView::BlockHints() {
    // One lock is enough for repeated calls. StartStep() calls this too, in case a step begins
    // after the lock was released.
    if (hintsBlocker) return;
    hintsBlocker = std::make_shared<ReleasableLock>();
    GetBoard().GetComponent<IMoveHintBoardComponent>()->BlockHints(hintsBlocker);
}

void GuideBoardComponentView::UnblockHints() {
    // Emptying the member first lets both the end of the tutorial and OnBeforeDestroy() call this;
    // the second call does nothing.
    if (const auto blocker = std::exchange(hintsBlocker, nullptr)) blocker->Release();
}

// --- steps

void GuideBoardComponentView::StartStep(const GuideStepProcessor& step) {
    // Comes first, because the calls below ask `subject` for panels, cells and touches.
    subject.emplace(step, Owner(), Context().GetCustomObject<IMatch3GameUI>());
    isClosing = false;
    BlockHints();
    if (AsksToSelectBooster(step.GuideId()) && !subject->FindPanel()) // without that button, the player could not go on
        return Context().GameController().Action(std::make_shared<DisableTutorialCommand>());
    if (!subject->Is(Ids::BoosterShuffleApply)) { // that step has the dimming of the booster
        // Set before the fade begins, so that touches are judged by the rules of this step from
        // its first frame.
        fade->SetTouches(subject->Touches());
        fade->FadeIn();
    }
    // Must come before UpdateStepView(), which drops the holes around cells if there are raised
    // pieces.
    if (step.Cells().RaiseCellObjectsEnabled || subject->Is(Ids::BankRobbery)) RaisePieces();
    // Also places the arrow, from which ShowNarrator() derives the height of the speech bubble.
    UpdateStepView();
    PlayHint();
    ShowNarrator();
}

void GuideBoardComponentView::CloseLastStep() {
    nextStep = nullptr;
    CloseStep();
}

void GuideBoardComponentView::CloseStep() {
    // Several signals can close the same step; only the first call has an effect, until
    // StartStep() resets isClosing.
    if (!subject || std::exchange(isClosing, true)) return;
    hiddenObjects.clear(); // hidden parts must not come back
    if (narrator) narrator->Hide();
    if (finger) finger->Hide();
    arrow->Hide();
    if (auto* hints = Owner().GetBoardComponent<MoveHintBoardComponentView>()) {
        hints->StopChosenHint();
        // Undoes the filter that PlayHint() may have set.
        hints->SetFilter(true, true, {});
    }
    SetBankFloorRaised(false);
    LowerPieces(raisedPieces);
    // The dimming is not live if the step never showed it or if a window hides it. FadeOut() would
    // then raise no signal, and the next step would never begin.
    if (fade->Object().IsLive())
        fade->FadeOut();
    else
        FinishStep();
}

void GuideBoardComponentView::FinishStep() {
    fade->Dispose();
    LowerPieces(raisedSeekers); // not earlier: the dimming around them has only gone now
    // Cleared before the next step starts. StartStep() may begin a new fade even inside
    // FadeOutFinished, because FadePresenter has ended the old one by then.
    subject.reset();
    if (const auto* step = std::exchange(nextStep, nullptr)) StartStep(*step);
}

// --- holes and raised pieces

void GuideBoardComponentView::UpdateStepView() const {
    // Runs in each frame of an open step, since cells, views and panels may have moved. SetHoles()
    // ignores holes that have not changed.
    std::vector<FadePresenter::Hole> holes;
    for (const CellPosition cell : subject->FindCells()) {
        const Base::Rect area = subject->AreaOf(cell);
        holes.push_back(fade->HoleAt(WorldPoint(area.Min()), WorldPoint(area.Max()), FadePresenter::CellCornerRadius));
    }
    if (!raisedPieces.empty()) holes.clear(); // raised pieces are in front of the dimming
    const auto* panel = subject->FindPanel();
    if (panel) {
        constexpr float CornerRadius = 54, Shadow = 10; // Shadow: stays dimmed
        const auto corners = panel->WorldCorners();
        // Two opposite corners are enough for a rectangle. If the panel is 200 units wide in the
        // space of the dimming, the hole is 180 wide, as 10 are left out on each side.
        holes.push_back(fade->HoleAt(corners[0].XY(), corners[2].XY(), CornerRadius, Shadow));
        if (subject->HasArrow()) PlaceArrow(corners[0], corners[2]);
    } else {
        arrow->Hide();
    }
    fade->SetHoles(std::move(holes));
    PlaceFinger();
    // Comes after PlaceArrow(), because the position may depend on the arrow's area.
    if (narrator) narrator->MoveTo(NarratorPosition());
}

void GuideBoardComponentView::PlaceArrow(Base::Vector3 lowerLeft, Base::Vector3 upperRight) const {
    const Engine::SceneObject& parent = *arrow->Object().Parent();
    // Converts the panel to the space of the arrow's parent: corners at (100, 50) and (300, 90)
    // there give the area {100, 50, 200, 40}.
    const Vector2 low = parent.WorldToLocal(lowerLeft).XY(), size = parent.WorldToLocal(upperRight).XY() - low;
    arrow->Show(subject->Is(Ids::Goal) ? TutorialArrowDirection::Up : TutorialArrowDirection::Down,
                {low.x, low.y, size.x, size.y});
}

/// Draws the pieces of the step in front of the dimming. A bank is raised with its floor.
void GuideBoardComponentView::RaisePieces() {
    if (subject->Is(Ids::BankRobbery)) SetBankFloorRaised(true);
    for (const CellPosition position : subject->FindCells()) {
        const Cell* cell = GetBoard().GetCell(position);
        const ICellObject* piece = cell ? cell->FindTopObject() : nullptr;
        auto* view = Owner().FindView<CellObjectView>(piece);
        // If no view is found for any cell, `raisedPieces` stays empty and UpdateStepView() keeps
        // the holes instead.
        if (!view) continue;
        view->RaiseUpToLayer();
        raisedPieces.push_back(view);
    }
}

/// Draws seekers in front of the dimming, since their wings stick out of the holes.
void GuideBoardComponentView::RaiseSeekers() {
    // The fade can end after the step began to close. Nothing is needed either if pieces are in
    // front already.
    if (!subject || isClosing || !raisedPieces.empty()) return;
    for (const CellPosition position : subject->FindCells()) {
        const Cell* cell = GetBoard().GetCell(position);
        const auto* mass = cell ? cell->FindObjectComponent<IMassCellObjectComponent>() : nullptr;
        auto* view = mass ? Owner().FindView<SeekerView>(mass->Owner()) : nullptr;
        if (!view) continue;
        view->RaiseUpToLayer();
        // Kept apart from `raisedPieces`, which would remove the holes and would be lowered when
        // the fade-out begins.
        raisedSeekers.push_back(view);
    }
}

void GuideBoardComponentView::SetBankFloorRaised(bool isRaised) const {
    // CloseStep() passes false after every step, not just after one about the bank.
    if (auto* setter = Context().BankTilemapController().Object().Get<LayerAutoSetter>()) setter->SetEnabled(isRaised);
}

void GuideBoardComponentView::LowerPieces(Pieces& pieces) {
    // Views can vanish during the step, for example when the player matches the pieces, so empty
    // references are skipped.
    for (const auto& view : std::exchange(pieces, {}))
        if (view) view->ResetToInitialLayer();
}

// Takes board coordinates, fractions included: the lower corner of cell (3, 5) is (2.5, 4.5), as
// AreaOf() returns it.
Vector2 GuideBoardComponentView::WorldPoint(Vector2 cell) const {
    return Owner().Object().LocalToWorld(Base::Vector3(cell)).XY();
}

// --- hand, hints and speech bubble

void GuideBoardComponentView::PlaceFinger() const {
    // For a tap, FindMove() returns one cell twice, so the swipe below begins and ends at the same
    // point.
    if (!finger) return;
    const GuideStepCells& cells = subject->Step().Cells();
    const auto point = [this](FixedVector2 cell) { return WorldPoint(ToVector(cell)); };
    // On purpose, the hand moves from the second cell to the first, and the pieces of PlayHint() the other way round.
    if (const auto move = subject->FindMove(); move && cells.IsFingerEnabled)
        return finger->StartSwipe(point(move->second), point(move->first));
    // Such a step names no move, but its single selected cell is where the player has to tap.
    const bool isBoosterTarget = subject->Step().FinishCondition() == GuideStepFinishEventType::Undefined &&
                                 cells.SelectionPositions.size() == 1;
    if (isBoosterTarget) finger->StartTap(point(cells.SelectionPositions[0]));
}

void GuideBoardComponentView::PlayHint() const {
    auto* hints = Owner().GetBoardComponent<MoveHintBoardComponentView>();
    const auto move = subject->FindMove();
    if (!hints) return;
    // Passes the cells in the order of the step: for a swap from (2, 3) to (3, 3), the hint starts
    // at (2, 3) while the hand starts at (3, 3).
    if (move)
        hints->TryPlayHint(ToCell(move->first), ToCell(move->second), subject->FindCells());
    else if (!subject->FindPanel())
        hints->SetFilter(false, false, {}); // until CloseStep()
}

/// Returns the position that the level sets. If there is an arrow, the bubble is `narratorOffset` above or below it.
Vector2 GuideBoardComponentView::NarratorPosition() const {
    Vector2 position = WorldPoint(ToVector(subject->Step().TextPosition()));
    if (!subject->HasArrow() || !subject->FindPanel()) return position;
    // The arrow points up at the goals, so the bubble goes below it, and above it in the other
    // cases. With an offset of 300 and an arrow centred at 500, that is 200 or 800.
    const float offset = subject->Is(Ids::Goal) ? -narratorOffset : narratorOffset;
    // Only the height follows the arrow; the level still sets the horizontal position.
    position.y = arrow->Object().Parent()->LocalToWorld({0, arrow->Area().Center().y + offset}).y;
    return position;
}

void GuideBoardComponentView::ShowNarrator() const {
    // A step without text leaves the narrator hidden, though UpdateStepView() still moves it.
    if (!narrator || subject->Step().TextId().empty()) return;
    narrator->Setup(NarratorPosition(), subject->Step().TextId(),
                    IsBankLevel(GetBoard()) ? CharacterSkin::Thief : CharacterSkin::Common);
    narrator->Show();
    narrator->Root()->GetOrAdd<UIWindowSorter>().SetOrder(UIWindowSorter::AboveAllPieces);
}

} // namespace Puzzle::Match3
