#include "match3/screen/windows/WindowFactories.h"

#include "engine/scene/Copy.h"
#include "match3/screen/windows/UIWindowControlBase.h"
#include "match3/screen/windows/UIWindowSorter.h"
#include "match3/session/Assets.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

namespace {

struct Row {
    std::string_view name;
    int order = 0;
    std::string_view asset = name;
};

constexpr Row Rows[] = {
    {Match3UIWindowKeys::OutOfMovesWindow, 20},
    {Match3UIWindowKeys::OutOfMovesBanner, 20},
    {Match3UIWindowKeys::StartLevelWindow},
    {Match3UIWindowKeys::RestartLevelWindow, 20},
    {Match3UIWindowKeys::QuitWindow},
    {Match3UIWindowKeys::BuyStartBoosterWindow, 30},
    {Match3UIWindowKeys::BuyInGameBoosterWindow, 30},
    {Match3UIWindowKeys::StartBoosterPresentWindow, 30, "BoosterPresentWindow"},
    {Match3UIWindowKeys::InGameBoosterPresentWindow, 30, "BoosterPresentWindow"},
    {Match3UIWindowKeys::CompleteWindow, 20},
    {Match3UIWindowKeys::SettingsPanel, 10},
    {Match3UIWindowKeys::VictoryWindow, 30},
    {Match3UIWindowKeys::PiggyBankWindow, 30},
    {Match3UIWindowKeys::GoalsPreviewWindow, 11},
    {Match3UIWindowKeys::LoseReshuffleWindow, 20},
    {Match3UIWindowKeys::BankWindow, 20},
    {Match3UIWindowKeys::TutorialNarratorPresenter, 12},
    {Match3UIWindowKeys::TutorialFingerPresenter, 13},
    {Match3UIWindowKeys::Tooltip, 100},
    {Match3UIWindowKeys::PvpEvent},
    {Match3UIWindowKeys::BoostersPanel},
    {Match3UIWindowKeys::BoosterCaption, 5},
    {Match3UIWindowKeys::ScreenWideButton, 30},
    {Match3UIWindowKeys::BoardHideWindow},
    {Match3UIWindowKeys::GoalsPanelWindow},
    {Match3UIWindowKeys::BankRobberyGoalsPanelWindow, 0, "GoalsPanel"},
};

const Row* FindRow(std::string_view name) {
    const auto* row = std::ranges::find(Rows, name, &Row::name);
    return row == std::end(Rows) ? nullptr : row;
}

} // namespace

int UIWindowOrderCollection::GetOrder(std::string_view windowName) {
    const Row* row = FindRow(windowName);
    return row ? row->order : 0;
}

IUIWindowControl* Match3UIWindowFactory::Construct(std::string_view windowTypeName) {
    const Row* row = FindRow(windowTypeName);
    if (!row) return nullptr;
    auto& window = windows[std::string(row->asset)];
    if (!window || window->CurrentState() == UIWindowState::Destroyed) {
        const auto found =
            assets.GetAsset<Engine::SceneObject>({"match3windowfactorybundle"}, {std::string(row->asset)});
        if (!found) return nullptr;
        window = Engine::Copy(*found, &uiCanvas).Get<IUIWindowControl>();
    }
    if (auto* own = dynamic_cast<UIWindowControlBase*>(window.Get())) own->Init(metaGame, localization);
    return window.Get();
}

IUIWindowControl* SorterUIWindowFactoryDecorator::Construct(std::string_view windowTypeName) {
    IUIWindowControl* window = factory.Construct(windowTypeName);
    if (window) window->Root()->GetOrAdd<UIWindowSorter>().SetOrder(UIWindowOrderCollection::GetOrder(windowTypeName));
    return window;
}

} // namespace Puzzle::Match3
