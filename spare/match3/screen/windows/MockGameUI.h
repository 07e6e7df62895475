/*
 * Implements the interfaces of the game UI with functions that do nothing, so code that expects
 * panels can run without them. MockMatch3GameUI owns a goals panel and a booster panel and returns
 * pointers to them, which are valid as long as it exists. Both panels get a scene object of their
 * own from MockPanel, because their interfaces must return one. EmptyGoalsPanel is separate from
 * these and throws instead.
 */
#pragma once

#include "engine/scene/SceneObject.h"
#include "match3/screen/boosters/BoostersPanelControl.h"
#include "match3/screen/goals/GoalsPanelControl.h"

#include <stdexcept>

// UI for levels with nothing around the board: all panels do nothing, and no window is ever shown.
namespace Puzzle::Match3 {

template <class Panel>
class MockPanel : public virtual Panel {
public:
    MockPanel();
    ~MockPanel() override {
        // The reference can be empty here, for example if the constructor's object is already
        // gone.
        if (root) root->Destroy();
    }

    // The state stays the same, even after Show() or Destroy().
    UIWindowState CurrentState() const override { return UIWindowState::Constructed; }
    void Show() override {}
    // Keeps the scene object, which is removed only by the destructor, so Root() can still be used
    // after this call.
    void Destroy() override {}
    Engine::SceneObject* Root() const override { return root.Get(); }
    void MoveOffScreen() override {}
    void ReturnToScreen() override {}
    void ResetPosition() override {}
    void SetAlpha(float) override {}

private:
    Engine::Ref<Engine::SceneObject> root;
};

class MockGoalsPanel final : public MockPanel<IGoalsPanel> {
public:
    // Both functions return the panel's own object, so the goals and the moves counter share one
    // place.
    Engine::SceneObject& GetTargetLayout() const override { return *Root(); }
    Engine::SceneObject& GetMovesCounterTransform() const override { return *Root(); }
};

/// Goals panel for code that must not use one: it has no object, and the functions of the interface throw.
class EmptyGoalsPanel final : public IGoalsPanel {
public:
    DeltaTime DelayCollect, MaxDelayBetweenCollect;

    // These four functions don't throw, unlike the overrides below.
    DeltaTime GetDelayCollect() const { return DelayCollect; }
    DeltaTime GetMaxDelayBetweenCollect() const { return MaxDelayBetweenCollect; }
    void Enable() {}
    void DoUpdate(DeltaTime) {}

    UIWindowState CurrentState() const override { Fail(); }
    void Show() override { Fail(); }
    void Destroy() override { Fail(); }
    void HandleBackButton() override { Fail(); }
    Engine::SceneObject* Root() const override { Fail(); }
    void MoveOffScreen() override { Fail(); }
    void ReturnToScreen() override { Fail(); }
    void ResetPosition() override { Fail(); }
    void SetAlpha(float) override { Fail(); }
    Engine::SceneObject& GetTargetLayout() const override { Fail(); }
    Engine::SceneObject& GetMovesCounterTransform() const override { Fail(); }

private:
    // Because of [[noreturn]], the functions above need no return statement, even those that
    // return a reference.
    [[noreturn]] static void Fail() { throw std::logic_error("not implemented"); }
};

class MockBoosterPanel final : public MockPanel<IBoostersPanelControl> {
public:
    void Setup(const Board&, ViewContext&, std::function<void(Choice)>,
               std::function<void(InGameBoosterType)>) override {}
    void UpdateSelectedBooster(Choice) override {}
    void UpdateInfinitySelection(Choice) override {}
    void SelectBooster(InGameBoosterType) override {}
    void Disable() override {}
    void Enable() override {}
    // Never null, and the same item for each type, so callers can't tell boosters apart by it.
    IInGameBoosterItemView* GetBoosterItemView(InGameBoosterType) override { return &item; }
    void DoUpdate(DeltaTime) override {}

private:
    /// Used for all boosters.
    struct Item final : IInGameBoosterItemView {
        Item();
        // Item isn't a MockPanel, so it has to remove its scene object itself.
        ~Item() {
            if (root) root->Destroy();
        }
        Engine::SceneObject& Root() const override { return *root; }
        Engine::Ref<Engine::SceneObject> root;
    };
    Item item;
};

// Callbacks are dropped and never called. Code that waits for one, such as the callbacks of
// ShowVictory(), doesn't continue with this UI.
class MockMatch3GameUI final : public IMatch3GameUI {
public:
    void ShowGoalsPreview(ViewContext&, const ILevelObjectivesBoardComponent&) override {}
    void CreateSettingsPanel(Callback) override {}
    void ToggleSettingsPanel() override {}
    void ShowVictory(int, int, Callback, Callback) override {}
    void ShowComplete(Callback, Callback, std::function<void(int, int)>) override {}
    void ShowQuitWindow(Objectives, Callback, Callback) override {}
    void ShowRestartPanel(Callback, Callback) override {}
    void ShowBuyInGameBooster(InGameBoosterType, std::function<void(InGameBoosterType)>) override {}
    void ShowBoosterCaption(InGameBoosterType, std::function<void(bool)>) override {}
    void HideBoosterCaption() override {}
    // Null, unlike the panels below, so callers must check the result.
    Engine::SceneObject* UseBoosterButton() const override { return nullptr; }
    void ShowBoosterHint(IInGameBoosterItemView&, const std::string&) override {}
    void ShowOutOfMovesWindow(Objectives, Callback, Callback) override {}
    void ShowPvpEventWindow(Callback) override {}
    bool IsWindowOpen() const override { return false; }
    IGoalsPanel* GetGoalsPanel() override { return &goals; }
    IBoostersPanelControl* GetBoostersPanel() override { return &boosters; }
    void AddWindowLock(std::shared_ptr<const ILock>) override {}
    // Stays false even after AddWindowLock(), which ignores its lock.
    bool IsLocked() const override { return false; }

private:
    MockGoalsPanel goals;
    MockBoosterPanel boosters;
};

} // namespace Puzzle::Match3
