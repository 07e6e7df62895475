#include "match3/screen/boosters/InGameBoostersView.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"
#include "match3/rules/boosters/JesterCap.h"
#include "match3/rules/guide/Guide.h"
#include "match3/rules/matching/MoveHint.h"
#include "match3/session/BrixMetaGame.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/board/BoardShade.h"
#include "match3/view/board/SelectionView.h"
#include "puzzle/game/Game.h"

namespace Puzzle::Match3 {

void InGameBoostersView::Describe(Base::Fields& f) { f("surroundings", surroundings)("everything", everything); }

void InGameBoostersView::OnInit() {
    ui = Context().GetCustomObject<IMatch3GameUI>();
    panel = ui ? ui->GetBoostersPanel() : nullptr;
    if (!panel) return;
    const auto choose = [this](IBoostersPanelControl::Choice booster) { Select({booster}); };
    panel->Setup(GetBoard(), Context(), choose, [this](InGameBoosterType booster) {
        Select({});
        ui->ShowBuyInGameBooster(booster, [this](InGameBoosterType bought) { panel->SelectBooster(bought); });
    });
    Context().BoostersPanel = panel->Root()->Rectangle();

    GetBoard().GetComponent<IMoveHintBoardComponent>()->BlockHints(
        std::make_shared<PredicateLock>([boosters = &Rule()] { return boosters->SelectedBooster().HasSelected(); }));

    const EventBus& events = GetBoard().Game().EventBus();
    modelEvents += events.Subscribe<BoosterSelectedEvent>([this](const auto& event) { Show(event); });
    modelEvents += events.Subscribe<BoosterApplyEvent>([this](const auto& event) { Pay(event); });
    modelEvents += events.Subscribe<BoosterInfinitySelectedEvent>(
        [this](const auto& event) { panel->UpdateInfinitySelection(event.Type); });
    modelEvents += Rule().CellSelectionChanged.Subscribe([this](CellPosition cell) {
        if (auto* selection = Owner().GetBoardComponent<SelectionBoardComponentView>()) selection->ShowSelection(cell);
    });
}

void InGameBoostersView::OnUpdate(DeltaTime dTime) {
    BoardComponentView::OnUpdate(dTime);
    if (panel) panel->DoUpdate(dTime);
}

void InGameBoostersView::OnBeforeDestroy() {
    if (panel) panel->Destroy();
    panel = nullptr;
    Show({});
    BoardComponentView::OnBeforeDestroy();
}

void InGameBoostersView::Select(BoosterChoice booster) const {
    Context().GameController().Action(std::make_shared<SelectBoosterCommand>(booster));
}

void InGameBoostersView::Pay(const BoosterApplyEvent& used) const {
    if (used.IsSuccessful && !used.IsInfinity)
        Context().GetCustomObject<IBrixMetaGame>()->SpendInGameBooster(used.GameBoosterType);
    Select({});
}

void InGameBoostersView::Show(BoosterChoice booster) const {
    const bool isShuffle = booster.Type == InGameBoosterType::Shuffle;
    const auto* guide = GetBoard().GetComponent<IGuideBoardComponent>();
    const bool isGuided = guide && guide->HasActiveTutorialStep(); // then that shows what to look at
    if (panel) panel->UpdateSelectedBooster(booster.Type);
    if (surroundings) surroundings->SetShown(booster.HasSelected() && !isShuffle && !isGuided);
    if (everything) everything->SetShown(isShuffle && !isGuided);
    if (!ui) return;
    if (!booster.HasSelected() || Rule().BoosterDisabledView() == booster || (isGuided && !isShuffle))
        return ui->HideBoosterCaption();
    std::function<void(bool)> answer;
    if (isShuffle)
        answer = [this](bool isWanted) {
            if (everything) everything->SetShown(false); // there is something to see now
            Context().GameController().Action(std::make_shared<ActivateJesterCapBoosterCommand>(isWanted));
        };
    ui->ShowBoosterCaption(*booster.Type, std::move(answer));
}

} // namespace Puzzle::Match3
