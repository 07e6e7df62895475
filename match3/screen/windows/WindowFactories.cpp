/*
 * Turns the name of a window into an object and gives it its place in the drawing order. One table
 * holds order, traits and template, and the lookups by name go through it. Match3UIWindowFactory
 * keeps one window per template and replaces it once it is destroyed.
 * SorterUIWindowFactoryDecorator wraps a factory and applies the order from the table when a
 * window turns visible.
 */
#include "match3/screen/windows/WindowFactories.h"

#include "engine/scene/Copy.h"
#include "match3/screen/boosters/BoostersPanelControl.h"
#include "match3/screen/goals/GoalsPanelControl.h"
#include "match3/screen/windows/UIWindowControlBase.h"
#include "match3/screen/windows/UIWindowSorter.h"
#include "match3/screen/windows/WindowControls.h"
#include "match3/session/Assets.h"

#include <algorithm>

namespace Puzzle::Match3 {

namespace {

struct Row {
    std::string_view name;
    int order = 0; // higher = in front
    unsigned traits = 0;
    std::string_view asset = name;
};

/// Added to the orders of windows that may open while pieces fly to a goal.
constexpr int AbovePieces = UIWindowSorter::AboveAllPieces - 100;

/// Windows without a row have order 0 and no traits, and their template has their name.
constexpr Row Rows[] = {
    {IStartLevelWindowControl::Name, 0, PopsUp},
    {IOutOfMovesWindowControl::Name, 20, PopsUp | HidesGuide | AnswersBack | DampsMusic | GivesWay},
    {IOutOfMovesBannerControl::Name, 20, HidesGuide | DampsMusic | GivesWay},
    {IRestartLevelWindowControl::Name, 20, PopsUp | HidesGuide | AnswersBack | DampsMusic},
    {IQuitWindowControl::Name, AbovePieces + 20, PopsUp | HidesGuide | AnswersBack},
    {IBuyStartBoosterWindowControl::Name, 30, PopsUp | HidesGuide | AnswersBack | GivesWay},
    {IBuyInGameBoosterWindowControl::Name, AbovePieces + 30, PopsUp | HidesGuide | AnswersBack | DampsMusic | GivesWay},
    {IStartBoosterPresentWindowControl::Name, 30, HidesGuide, "BoosterPresentWindow"},
    {IInGameBoosterPresentWindowControl::Name, 30, HidesGuide, "BoosterPresentWindow"},
    {ICompleteWindowControl::Name, 20, HidesGuide | GivesWay},
    {IVerticalSettingsWindowControl::Name, 10, AnswersBack | GoesWithBoard},
    {ISettingsWindowControl::Name, 10},
    {IVictoryWindowControl::Name, 30, HidesGuide},
    {IPiggyBankWindowControl::Name, 30, 0, "MoneyBoxCoreWindow"},
    {IGoalsPreviewWindowControl::Name, 11, HidesGuide},
    {ILoseReshuffleWindowControl::Name, 20, HidesGuide},
    {IBankWindowControl::Name, 20, HidesGuide | DampsMusic},
    {IBoardHideWindowControl::Name, 0, HidesGuide},
    {ITutorialNarratorPresenter::Name, 12},
    {ITutorialFingerPresenter::Name, 13},
    {ITooltipWindowControl::Name, 100},
    {IBoosterCaptionControl::Name, 14, DampsMusic}, // in front of tutorials
    {IScreenWideButtonWindowControl::Name, 30, GoesWithBoard},
    {IGoalsPanel::Name, 0, GoesWithBoard},
    {IGoalsPanel::NameInBanks, 0, GoesWithBoard},
    {IBoostersPanelControl::Name, 0, GoesWithBoard},
};

// The fallback row views the caller's characters, in `asset` as well as in `name`, so it must not
// outlive the string behind them.
Row RowOf(std::string_view name) {
    const auto* row = std::ranges::find(Rows, name, &Row::name);
    return row == std::end(Rows) ? Row{name} : *row;
}

} // namespace

// The quit window gets AboveAllPieces - 80 and the purchase of an in-game booster AboveAllPieces -
// 70, so the purchase lies in front and both stay below AboveAllPieces.
int UIWindowOrderCollection::GetOrder(std::string_view windowName) { return RowOf(windowName).order; }

// The out-of-moves banner has 2 | 8 | 16 = 26: 26 & DampsMusic gives 8, which converts to true,
// and 26 & AnswersBack gives 0.
bool Has(std::string_view windowName, WindowTraits trait) { return RowOf(windowName).traits & trait; }

IUIWindowControl* Match3UIWindowFactory::Construct(std::string_view windowTypeName) {
    const std::string asset(RowOf(windowTypeName).asset);
    // The key is the template, not the window's name: both booster present windows use
    // "BoosterPresentWindow" and so share one object. If the asset is not found, the entry stays
    // and the next call tries again.
    auto& window = windows[asset];
    if (!window || window->CurrentState() == UIWindowState::Destroyed) {
        const auto found = assets.GetAsset<Engine::SceneObject>(Match3AssetRepositoryKeys::Match3UIBundle, {asset});
        if (!found) return nullptr;
        window = Engine::Copy(*found, &uiCanvas).Get<IUIWindowControl>();
    }
    // Runs on every call, for a reused window too.
    if (auto* control = dynamic_cast<UIWindowControlBase*>(window.Get())) control->Init(metaGame, localization);
    return window.Get();
}

IUIWindowControl* SorterUIWindowFactoryDecorator::Construct(std::string_view windowTypeName) {
    IUIWindowControl* window = factory.Construct(windowTypeName);
    if (!window || window->CurrentState() == UIWindowState::Visible) return window;
    // Keeps the order by value, because the view of the name may be invalid when the state
    // changes. A window that opens again keeps the sorter it has.
    const auto sort = [window, order = UIWindowOrderCollection::GetOrder(windowTypeName)](UIWindowState state) {
        if (state == UIWindowState::Visible && !window->Root()->Get<UIWindowSorter>())
            window->Root()->Add<UIWindowSorter>().SetOrder(order);
    };
    window->ChangeState.SubscribeAs(this, sort).Release();
    return window;
}

} // namespace Puzzle::Match3
