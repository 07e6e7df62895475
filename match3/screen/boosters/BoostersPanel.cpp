/*
 * Builds the row of in-game boosters with the settings button, and passes the player's choices on.
 * Items report to the panel, which checks the locks and then calls the callbacks given to Setup().
 * The panel doesn't store which booster is selected: the choice goes out through select and comes
 * back through UpdateSelectedBooster(). Setup() must run before the other methods that use the
 * board, the view context or the items.
 */
#include "match3/screen/boosters/BoostersPanel.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasGroup.h"
#include "match3/rules/boosters/InGameBoosters.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/rules/playing/UserInputLock.h"
#include "match3/screen/boosters/InGameBoosterItemView.h"
#include "match3/screen/windows/SettingsItemView.h"
#include "match3/screen/windows/UIConfig.h"
#include "match3/screen/windows/UIWindowSorter.h"
#include "match3/screen/windows/WindowControls.h"
#include "match3/screen/windows/WindowFactories.h"
#include "match3/session/BrixMetaGame.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/feedback/Feedback.h"

namespace Puzzle::Match3 {

void BoostersPanel::Describe(Base::Fields& f) { FIELDS(f, itemsRoot, itemTemplate, boosters, settings, slide); }

void BoostersPanel::Setup(const Board& newBoard, ViewContext& context, std::function<void(Choice)> newSelect,
                          std::function<void(InGameBoosterType)> newTryBuy) {
    board = &newBoard;
    viewContext = &context;
    ui = context.GetCustomObject<IMatch3GameUI>();
    feedback = context.GetCustomObject<IFeedback>();
    select = std::move(newSelect);
    tryBuy = std::move(newTryBuy);
    // Cleared before the row is rebuilt, since the loop below appends and would otherwise keep the
    // items of the former board.
    items.clear();
    settings->Object().SetParent(&Object(), Engine::Keep::Local); // keeps it from being destroyed with the old items
    SetItems(*itemsRoot, *itemTemplate, boosters, [&](InGameBoosterItemView& item, InGameBoosterType type) {
        item.Object().SetName(std::string(Base::NameOf(type)));
        item.Init(MetaGame(), *board, type, GetText("match3_free_booster"), feedback);
        item.Selected = [this](InGameBoosterType chosen) { SelectBooster(chosen); };
        item.Unselected = [this] { DeselectBooster(); };
        item.TryBuy = [this](InGameBoosterType wanted) {
            // Buying is refused while the input is locked, but needs no stable board, unlike
            // selecting.
            if (!IsInputLocked()) CallIfSet(tryBuy, wanted);
        };
        item.ShowHint = [this](InGameBoosterItemView& refused) { ShowHint(refused); };
        items.emplace_back(&item);
    });
    // Connected after the row is filled. The handler goes through the member list, so it reaches
    // the items of the latest Setup().
    interactableChanges =
        board->GetComponent<IInGameBoostersBoardComponent>()->InteractableChanged.Subscribe([this](bool value) {
            for (auto& item : items) item->SetInteractable(value);
            settings->SetInteractable(value);
        });
    const auto config = Engine::App().content.Load<UIConfig>("match3/UIConfig");
    // Back into the row, now that the items have been rebuilt.
    settings->Object().SetParent(itemsRoot.Get(), Engine::Keep::Local);
    settings->Object().SetActive(MetaGame().IsEnableSettingsButton());
    settings->Init(config->GetSkin(static_cast<int>(DifficultyOf(*board))), [this] {
        // The UI object may be missing from the context, so this class checks it at each use.
        if (ui) ui->ToggleSettingsPanel();
    });
    ResetPosition();
    Enable();
}

void BoostersPanel::Enable() { Object().SetActive(MetaGame().IsEnableBoostersPanel()); }

void BoostersPanel::SetAlpha(float alpha) { Object().GetOrAdd<Engine::CanvasGroup>().SetAlpha(alpha); }

/// Called for taps beside the buttons.
void BoostersPanel::OnClick(Engine::PointerEvent&) {
    // A tap on the panel itself goes to the game controller as a command that carries the panel's
    // name, and leaves the selection alone here.
    viewContext->GameController().Action(std::make_shared<UIClickCommand>(std::string(Name)));
}

/// True if the rules or a view have locked the input.
bool BoostersPanel::IsInputLocked() const {
    return board->GetComponent<IUserInputLockBoardComponent>()->IsLocked() || viewContext->InputLock.IsLocked();
}

void BoostersPanel::SelectBooster(InGameBoosterType booster) {
    // A booster can be chosen only on a board at rest. A refused tap gives no sound and doesn't
    // reach the callback.
    if (IsInputLocked() || !board->GetComponent<IStabilityBoardComponent>()->IsStable()) return;
    if (feedback) feedback->Play("BoosterSelected");
    CallIfSet(select, booster);
}

// Doesn't ask for the input lock or a stable board: only the rules of the boosters can forbid it,
// and then nothing is played or reported.
void BoostersPanel::DeselectBooster() {
    if (board->GetComponent<IInGameBoostersBoardComponent>()->IsDisableResetBooster()) return;
    if (feedback) feedback->Play("BoosterUnSelected");
    // An empty choice means that no booster is selected.
    CallIfSet(select, std::nullopt);
}

void BoostersPanel::ShowHint(InGameBoosterItemView& item) const {
    if (IsInputLocked()) return; // for example, the level may be won
    // Goes into the text of the hint: with level 15, the placeholder of the translated text
    // becomes 15.
    const int level = MetaGame().GetInGameBoosterAccessibilityLevel(item.BoosterType()).LevelNumber;
    if (ui) ui->ShowBoosterHint(item, Base::Format(GetText("m3_ingame_booster_access_hint"), level));
}

// With an empty choice no item matches, so each one is drawn as unselected and loses its raised
// order.
void BoostersPanel::UpdateSelectedBooster(Choice booster) {
    for (auto& item : items) {
        item->UpdateSelected(booster);
        // The selected booster stays in front of the dimming.
        if (item->BoosterType() == booster)
            item->Object().GetOrAdd<UIWindowSorter>().SetOrder(
                UIWindowOrderCollection::GetOrder(ITutorialNarratorPresenter::Name) - 1);
        else if (auto* sorter = item->Object().Get<UIWindowSorter>())
            sorter->DisableOverride();
    }
}

void BoostersPanel::UpdateInfinitySelection(Choice booster) {
    for (auto& item : items) item->UpdateInfinitySelection(booster);
}

IInGameBoosterItemView* BoostersPanel::GetBoosterItemView(InGameBoosterType booster) {
    for (auto& item : items)
        if (item->BoosterType() == booster) return item.Get();
    // The row may have no item of this type, so callers must expect null.
    return nullptr;
}

void BoostersPanel::DoUpdate(DeltaTime dTime) {
    // Asked anew at each update, as the lock can come from the rules or from a view.
    settings->AcceptTouches(!IsInputLocked());
    // Found out once, so that all items get the same answer in this update. Without a UI object,
    // nothing counts as covering them.
    const bool isCovered = ui && ui->IsWindowOpen();
    for (auto& item : items) item->DoUpdate(dTime, isCovered);
}

} // namespace Puzzle::Match3
