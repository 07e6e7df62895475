/*
 * Carries booster choices between the panel and the rules. A tap becomes a command for the game
 * controller, and the panel marks a booster as selected only when the rules answer with an event,
 * so the selection itself lives in the rules. The same event decides the dimming and the caption.
 * Once a booster has been applied, the host is told if it worked, and a further command clears the
 * selection.
 */
#include "match3/screen/boosters/InGameBoostersView.h"

#include "engine/scene/Copy.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectTransform.h"
#include "match3/rules/boosters/JesterCap.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/matching/MoveHint.h"
#include "match3/screen/guide/FadePresenter.h"
#include "match3/screen/windows/UIWindowSorter.h"
#include "match3/screen/windows/WindowControls.h"
#include "match3/session/BrixMetaGame.h"
#include "match3/session/Match3Events.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/board/SelectionView.h"
#include "puzzle/game/Game.h"

namespace Puzzle::Match3 {

void InGameBoostersView::Describe(Base::Fields& f) { FIELDS(f, shadeTemplate); }

void InGameBoostersView::OnInit() {
    ui = Context().GetCustomObject<IMatch3GameUI>();
    panel = ui ? ui->GetBoostersPanel() : nullptr;
    // Without a panel nothing below is connected: no dimming, no events and no block on hints. The
    // other methods therefore test `panel`, `ui` and `shade` themselves.
    if (!panel) return;
    const auto select = [this](IBoostersPanelControl::Choice booster) { Select({booster}); };
    panel->Setup(GetBoard(), Context(), select, [this](InGameBoosterType booster) {
        // The selection is cleared before the purchase window opens. A bought booster is then
        // selected through the panel, under the same conditions as a tap; the panel may be gone by
        // that time, hence the test.
        Select({});
        ui->ShowBuyInGameBooster(booster, [this](InGameBoosterType bought) {
            if (panel) panel->SelectBooster(bought);
        });
    });
    Context().BoostersPanel = panel->Root()->Rectangle();

    if (shadeTemplate && Context().UiRootCanvas) {
        shade = &Engine::Copy(*shadeTemplate, &Context().UiRootCanvas->Object());
        // The copy starts out hidden. Dispose() also ends the dimming around the board, and
        // finishes a fade-out.
        shade->Dispose();
        constexpr int BelowTheGuide = 4;
        shade->Object().GetOrAdd<UIWindowSorter>().SetOrder(BelowTheGuide);
        modelEvents += shade->FadeOutFinished.Subscribe([this] { shade->Dispose(); });
    }
    // This lock is never released by hand. It reads the current selection, so hints are held back
    // just while a booster is selected.
    GetBoard().GetComponent<IMoveHintBoardComponent>()->BlockHints(
        std::make_shared<PredicateLock>([boosters = &Rule()] { return boosters->SelectedBooster().HasSelected(); }));

    const EventBus& events = GetBoard().Game().EventBus();
    modelEvents += events.Subscribe<BoosterSelectedEvent>([this](const auto& event) { ShowSelected(event); });
    modelEvents += events.Subscribe<BoosterApplyEvent>([this](const auto& event) { OnBoosterApplied(event); });
    modelEvents += events.Subscribe<BoosterInfinitySelectedEvent>(
        [this](const auto& event) { panel->UpdateInfinitySelection(event.Type); });
    modelEvents += Rule().CellSelectionChanged.Subscribe([this](CellPosition cell) {
        if (auto* selection = Owner().GetBoardComponent<SelectionBoardComponentView>()) selection->ShowSelection(cell);
    });
}

void InGameBoostersView::OnUpdate(DeltaTime dTime) {
    BoardComponentView::OnUpdate(dTime);
    if (panel) panel->DoUpdate(dTime);
    if (currentShade != Shade::None) UpdateShadeHoles(); // the board may shake
}

void InGameBoostersView::OnBeforeDestroy() {
    if (panel) panel->Destroy();
    // Cleared so that a purchase answered late finds no panel to select in.
    panel = nullptr;
    if (ui) ui->HideBoosterCaption();
    if (shade) shade->Object().Destroy();
    currentShade = Shade::None;
    BoardComponentView::OnBeforeDestroy();
}

void InGameBoostersView::Select(BoosterChoice booster) const {
    Context().GameController().Action(std::make_shared<SelectBoosterCommand>(booster));
}

void InGameBoostersView::OnBoosterApplied(const BoosterApplyEvent& applied) const {
    auto& host = *Context().GetCustomObject<IBrixMetaGame>();
    // A free booster that worked is only reported, and a normal one is taken from the player's
    // stock. A failed one costs nothing. The selection is cleared in all three cases.
    if (applied.IsSuccessful && applied.IsInfinity)
        host.Notify(InfinityBoosterApplyEvent(applied.GameBoosterType));
    else if (applied.IsSuccessful)
        host.SpendInGameBooster(applied.GameBoosterType);
    Select({});
}

/// Dimming around the board appears and disappears at once; dimming of everything fades.
void InGameBoostersView::SetShade(Shade newShade) {
    // Without a shade currentShade stays None, which also keeps OnUpdate() from updating the holes
    // of a shade that does not exist.
    if (!shade || currentShade == newShade) return;
    const Shade previousShade = std::exchange(currentShade, newShade);
    if (newShade == Shade::None) return previousShade == Shade::AroundBoard ? shade->Dispose() : shade->FadeOut();
    // Going from one dimming to the other only opens or shuts the holes; fading in is for a start
    // from None. The holes are set before that, so they are right from the first frame.
    shade->SetHolesShut(newShade == Shade::Everything);
    UpdateShadeHoles();
    if (previousShade == Shade::None) shade->FadeIn(/*atOnce*/ newShade == Shade::AroundBoard);
}

void InGameBoostersView::UpdateShadeHoles() const {
    std::vector<FadePresenter::Hole> holes;
    // Cells are one unit wide in view coordinates: a centre at (2, 3) gives the corners (1.5, 2.5)
    // and (2.5, 3.5). Converting them through the board's object makes the holes follow its
    // movement.
    const auto corner = [this](CellPosition cell, float offset) {
        const Base::Vector3 center = Owner().CellPositionToViewPosition(cell);
        return Owner().Object().LocalToWorld(center + Base::Vector3(offset, offset)).XY();
    };
    for (const Cell& cell : GetBoard().AllCells())
        if (cell.IsActive())
            holes.push_back(shade->HoleAt(corner(cell.Position(), -0.5f), corner(cell.Position(), 0.5f),
                                          FadePresenter::CellCornerRadius));
    shade->SetHoles(std::move(holes));
}

void InGameBoostersView::ShowSelected(BoosterChoice booster) {
    const bool isShuffle = booster.Type == InGameBoosterType::Shuffle;
    const auto* guide = GetBoard().GetComponent<IGuideBoardComponent>();
    const bool isGuided = guide && guide->HasActiveTutorialStep(); // the tutorial has its own dimming
    if (panel) panel->UpdateSelectedBooster(booster.Type);
    Shade newShade = Shade::None;
    // Shuffle dims everything even during a tutorial step. Other boosters dim around the board, or
    // not at all while a step is active.
    if (booster.HasSelected() && isShuffle)
        newShade = Shade::Everything;
    else if (booster.HasSelected() && !isGuided)
        newShade = Shade::AroundBoard;
    // A booster at work is reported again when its tutorial ends. It needs no new dimming then.
    if (newShade == Shade::None || !Rule().IsAtWork()) SetShade(newShade);
    if (!ui) return;
    const bool hasCaption = booster.Type != InGameBoosterType::Move && booster.Type != InGameBoosterType::Aoe;
    // The test for a selection comes first because an empty type differs from both Move and Aoe
    // and would count as having a caption. It also guarantees that the type dereferenced below has
    // a value.
    if (!booster.HasSelected() || !hasCaption || Rule().BoosterDisabledView() == booster)
        return ui->HideBoosterCaption();
    // Stays empty for boosters other than Shuffle, which are the ones that ask no question.
    std::function<void(bool)> onAnswer;
    if (isShuffle)
        onAnswer = [this](bool isWanted) {
            // Done here without waiting for the rules to report a new selection. After a refusal
            // the caption is left as it is; only the dimming goes.
            SetShade(Shade::None); // the player must see the board now
            if (isWanted) ui->HideBoosterCaption();
            Context().GameController().Action(std::make_shared<ActivateJesterCapBoosterCommand>(isWanted));
        };
    ui->ShowBoosterCaption(*booster.Type, std::move(onAnswer));
}

} // namespace Puzzle::Match3
