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

#include <algorithm>
#include <cmath>
#include <utility>

namespace Puzzle::Match3 {

using Base::Vector2;
namespace Ids = GuideStepDataIds;

void GuideBoardComponentView::Describe(Base::Fields& f) { FIELDS(f, fadeTemplate, narratorOffset, arrowTemplate); }

void GuideBoardComponentView::OnInit() {
    if (Context().IsEditor() || !Rule().HasTutorial()) return;
    fade = &Engine::Copy(*fadeTemplate, &Context().UiRootCanvas->Object());
    fade->Dispose();
    fade->Object().GetOrAdd<UIWindowSorter>().SetOrder(
        UIWindowOrderCollection::GetOrder(ITutorialNarratorPresenter::Name) - 1);
    modelEvents += fade->FadeInFinished.Subscribe([this] { RaiseSeekers(); });
    modelEvents += fade->FadeOutFinished.Subscribe([this] { FinishStep(); });
    modelEvents += fade->FadeClick.Subscribe([this](bool isBesideHoles) {
        Context().GameController().Action(std::make_shared<ClickTutorialCommand>(isBesideHoles));
    });
    arrow = &Engine::Copy(*arrowTemplate, &Context().UiRootCanvas->Object());
    arrow->Hide();
    arrow->Object().GetOrAdd<UIWindowSorter>().SetOrder(
        UIWindowOrderCollection::GetOrder(ITutorialNarratorPresenter::Name));
    if (auto* windows = Context().GetCustomObject<IUIWindowFactory>()) {
        narrator = windows->Construct<ITutorialNarratorPresenter>();
        finger = windows->Construct<ITutorialFingerPresenter>();
        if (narrator) narrator->Hide();
        if (finger) finger->Hide();
    }

    BlockHints();
    modelEvents += Rule().ActivateGuideStep.Subscribe([this](const GuideStepProcessor& step) {
        if (!shown) return StartStep(step);
        next = &step;
        CloseStep();
    });
    modelEvents += Rule().TutorialStepFinished.Subscribe([this] { EndStep(); });
    // Closes the step when the shuffle begins: its button is gone, though the rules may end the step only after the
    // shuffle.
    modelEvents += GetBoard().GetComponent<IJesterCapBoosterBoardComponent>()->Activated.Subscribe([this] {
        if (shown && shown->Is(Ids::BoosterShuffleApply)) CloseStep();
    });
    modelEvents += Rule().TutorialFinished.Subscribe([this] {
        EndStep();
        UnblockHints();
    });
}

void GuideBoardComponentView::OnUpdate(DeltaTime dTime) {
    BoardComponentView::OnUpdate(dTime);
    if (!shown || isClosing) return;
    RestBehindWindows();
    if (resting.empty()) Place();
}

void GuideBoardComponentView::RestBehindWindows() {
    const auto* ui = Context().GetCustomObject<IMatch3GameUI>();
    const bool isToRest = ui && ui->IsWindowOpen();
    if (isToRest != resting.empty()) return;
    for (const auto& object : std::exchange(resting, {}))
        if (object) object->SetActive(true);
    if (!isToRest) return;
    for (Engine::SceneObject* object : {&fade->Object(), &arrow->Object(), narrator ? narrator->Root() : nullptr,
                                        finger ? finger->Root() : nullptr}) {
        if (!object || !object->IsActive()) continue;
        object->SetActive(false);
        resting.emplace_back(object);
    }
}

void GuideBoardComponentView::OnBeforeDestroy() {
    UnblockHints();
    if (narrator) narrator->Destroy();
    if (finger) finger->Destroy();
    if (fade) fade->Object().Destroy();
    if (arrow) arrow->Object().Destroy();
    raised.clear();
    raisedSeekers.clear();
    shown.reset();
    next = nullptr;
    BoardComponentView::OnBeforeDestroy();
}

void GuideBoardComponentView::BlockHints() {
    if (hintsBlocker) return;
    hintsBlocker = std::make_shared<ReleasableLock>();
    GetBoard().GetComponent<IMoveHintBoardComponent>()->BlockHints(hintsBlocker);
}

void GuideBoardComponentView::UnblockHints() {
    if (const auto blocker = std::exchange(hintsBlocker, nullptr)) blocker->Release();
}

// --- steps

void GuideBoardComponentView::StartStep(const GuideStepProcessor& step) {
    shown.emplace(step, Owner(), Context().GetCustomObject<IMatch3GameUI>());
    isClosing = false;
    BlockHints();
    if (GivesBooster(step.GuideId()) && !shown->FindPanel()) // without that button, the player could not go on
        return Context().GameController().Action(std::make_shared<DisableTutorialCommand>());
    if (!shown->Is(Ids::BoosterShuffleApply)) { // that step has the dimming of the booster
        fade->SetTouches(shown->Touches());
        fade->FadeIn();
    }
    if (step.Cells().RaiseCellObjectsEnabled || shown->Is(Ids::BankRobbery)) RaisePieces();
    Place();
    PlayHint();
    Say();
}

/// Ends the current step. If a next one is waiting, it is dropped without being shown.
void GuideBoardComponentView::EndStep() {
    next = nullptr;
    CloseStep();
}

void GuideBoardComponentView::CloseStep() {
    if (!shown || std::exchange(isClosing, true)) return;
    resting.clear(); // hidden parts must not come back
    if (narrator) narrator->Hide();
    if (finger) finger->Hide();
    arrow->Hide();
    if (auto* hints = Owner().GetBoardComponent<MoveHintBoardComponentView>()) {
        hints->StopChosenHint();
        hints->SetFilter(true, true, {});
    }
    SetBankFloorRaised(false);
    Lower(raised);
    fade->Object().IsLive() ? fade->FadeOut() : FinishStep();
}

void GuideBoardComponentView::FinishStep() {
    fade->Dispose();
    Lower(raisedSeekers); // not earlier: the dimming around them has only gone now
    shown.reset();
    if (const auto* step = std::exchange(next, nullptr)) StartStep(*step);
}

// --- holes and raised pieces

void GuideBoardComponentView::Place() const {
    std::vector<FadePresenter::Hole> holes;
    for (const CellPosition cell : shown->FindCells()) {
        const Base::Rect area = shown->AreaOf(cell);
        holes.push_back(fade->HoleAt(WorldPoint(area.Min()), WorldPoint(area.Max()), FadePresenter::CellCornerRadius));
    }
    if (!raised.empty()) holes.clear(); // raised pieces are in front of the dimming
    const auto* panel = shown->FindPanel();
    if (panel) {
        constexpr float CornerRadius = 54, Shadow = 10; // Shadow: stays dimmed
        const auto corners = panel->WorldCorners();
        holes.push_back(fade->HoleAt(corners[0].XY(), corners[2].XY(), CornerRadius, Shadow));
        if (shown->IsExplained()) PointAt(corners[0], corners[2]);
    } else {
        arrow->Hide();
    }
    fade->SetHoles(std::move(holes));
    PlaceFinger();
    if (narrator) narrator->MoveTo(NarratorPlace());
}

void GuideBoardComponentView::PointAt(Base::Vector3 lowest, Base::Vector3 highest) const {
    const Engine::SceneObject& parent = *arrow->Object().Parent();
    const Vector2 low = parent.WorldToLocal(lowest).XY(), size = parent.WorldToLocal(highest).XY() - low;
    arrow->Show(shown->Is(Ids::Goal) ? TutorialArrowDirection::Up : TutorialArrowDirection::Down,
                {low.x, low.y, size.x, size.y});
}

/// Draws the pieces of the step in front of the dimming. A bank is raised with its floor.
void GuideBoardComponentView::RaisePieces() {
    if (shown->Is(Ids::BankRobbery)) SetBankFloorRaised(true);
    for (const CellPosition position : shown->FindCells()) {
        const Cell* cell = GetBoard().GetCell(position);
        const ICellObject* piece = cell ? cell->FindTopObject() : nullptr;
        auto* view = Owner().FindView<CellObjectView>(piece);
        if (!view) continue;
        view->RaiseUpToLayer();
        raised.push_back(view);
    }
}

/// Draws seekers in front of the dimming, since their wings stick out of the holes.
void GuideBoardComponentView::RaiseSeekers() {
    if (!shown || isClosing || !raised.empty()) return;
    for (const CellPosition position : shown->FindCells()) {
        const Cell* cell = GetBoard().GetCell(position);
        const auto* mass = cell ? cell->FindObjectComponent<IMassCellObjectComponent>() : nullptr;
        auto* view = mass ? Owner().FindView<SeekerView>(mass->Owner()) : nullptr;
        if (!view) continue;
        view->RaiseUpToLayer();
        raisedSeekers.push_back(view);
    }
}

void GuideBoardComponentView::SetBankFloorRaised(bool isRaised) const {
    if (auto* setter = Context().BankTilemapController().Object().Get<LayerAutoSetter>()) setter->SetEnabled(isRaised);
}

void GuideBoardComponentView::Lower(Pieces& pieces) {
    for (const auto& view : std::exchange(pieces, {}))
        if (view) view->ResetToInitialLayer();
}

Vector2 GuideBoardComponentView::WorldPoint(Vector2 cell) const {
    return Owner().Object().LocalToWorld(Base::Vector3(cell)).XY();
}

// --- hand, hints and speech bubble

void GuideBoardComponentView::PlaceFinger() const {
    if (!finger) return;
    const GuideStepCells& cells = shown->Step().Cells();
    const auto point = [this](FixedVector2 cell) { return WorldPoint(ToVector(cell)); };
    if (const auto move = shown->FindMove(); move && cells.IsFingerEnabled)
        return finger->StartSwipe(point(move->second), point(move->first));
    const bool isWhatBoosterIsFor =
        shown->Step().FinishCondition() == GuideStepFinishEventType::Undefined && cells.SelectionPositions.size() == 1;
    if (isWhatBoosterIsFor) finger->StartTap(point(cells.SelectionPositions[0]));
}

void GuideBoardComponentView::PlayHint() const {
    auto* hints = Owner().GetBoardComponent<MoveHintBoardComponentView>();
    const auto move = shown->FindMove();
    if (!hints) return;
    if (move)
        hints->TryPlayHint(ToCell(move->first), ToCell(move->second), shown->FindCells());
    else if (!shown->FindPanel())
        hints->SetFilter(false, false, {}); // until CloseStep()
}

/// Returns the position that the level sets. If there is an arrow, the bubble is `narratorOffset` above or below it.
Vector2 GuideBoardComponentView::NarratorPlace() const {
    Vector2 place = WorldPoint(ToVector(shown->Step().TextPosition()));
    if (!shown->IsExplained() || !shown->FindPanel()) return place;
    const float beyond = shown->Is(Ids::Goal) ? -narratorOffset : narratorOffset;
    place.y = arrow->Object().Parent()->LocalToWorld({0, arrow->Area().Center().y + beyond}).y;
    return place;
}

void GuideBoardComponentView::Say() const {
    if (!narrator || shown->Step().TextId().empty()) return;
    narrator->Setup(NarratorPlace(), shown->Step().TextId(),
                    IsBankLevel(GetBoard()) ? CharacterSkin::Thief : CharacterSkin::Common);
    narrator->Show();
    narrator->Root()->GetOrAdd<UIWindowSorter>().SetOrder(UIWindowSorter::AboveAllPieces);
}

} // namespace Puzzle::Match3
