#pragma once

#include "engine/scene/Ref.h"
#include "match3/screen/windows/GameUiContract.h"
#include "match3/session/Windows.h"
#include "puzzle/locks/LockStack.h"

#include <deque>
#include <map>
#include <string_view>
#include <vector>

namespace Puzzle {
class Board;
}

namespace Puzzle::Match3 {

class IBrixMetaGame;
class IGameController;
class IObjectIconFactory;
class TooltipsController;
enum class StartBoosterType : std::int32_t;
enum WindowTraits : unsigned;

/// Decides which windows of a running level open, and which ones they close. Destroys all of them with itself.
class Match3GameUI final : public IMatch3GameUI {
public:
    /// Called for each command, since the controller may change during a level.
    using GetController = std::function<IGameController&()>;

    Match3GameUI(const Board& board, GetController getController, IUIWindowFactory& windowFactory,
                 IObjectIconFactory& iconFactory, IBrixMetaGame& metaGame, TooltipsController& tooltips);
    Match3GameUI(const Match3GameUI&) = delete;
    ~Match3GameUI() override { Destroy(); }

    /// The player has chosen to play the next level.
    Base::Signal<> PlayNextLevel;
    /// True: the music must be lowered, since the settings or a window with DampsMusic have opened. False: they have
    /// closed.
    Base::Signal<bool> MusicDamped;

    /// Must be called each frame.
    void Update();

    void ShowGoalsPreview(ViewContext& context, const ILevelObjectivesBoardComponent& objectives) override;
    /// Starts play without a preview of the goals.
    void StartGamePlay();

    void CreateSettingsPanel(Callback onQuit) override;
    void ToggleSettingsPanel() override;
    /// Passes the back button on to the foremost window that reacts to it. Returns whether there was one.
    bool HandleBackButton();

    void ShowVictory(int rewardMoney, int rewardEnergy, Callback complete, Callback playNext) override;
    void ShowComplete(Callback complete, Callback startReward,
                      std::function<void(int count, int total)> rewardProgressChanged) override;
    /// Lets the player skip the victory announcement and the celebration with a tap anywhere.
    void ShowSkipButton(Callback skip);
    /// Explains that the level is lost because no possible move is left on the board.
    void ShowLose(Callback close);
    void ShowQuitWindow(Objectives objectives, Callback quit, Callback play) override;
    /// Opens the quit window, unless another window, the settings or the button of ShowSkipButton() is open.
    void ShowQuitByEscape(Objectives objectives, Callback quit, Callback play);
    bool IsWindowOpen() const override;
    void ShowRestartPanel(Callback restart, Callback quit) override;
    void ShowBuyInGameBooster(InGameBoosterType type, std::function<void(InGameBoosterType)> purchased) override;
    void ShowBoosterCaption(InGameBoosterType type, std::function<void(bool)> onAnswer) override;
    void HideBoosterCaption() override;
    Engine::SceneObject* UseBoosterButton() const override;
    void ShowBoosterHint(IInGameBoosterItemView& booster, const std::string& text) override;
    void ShowOutOfMovesWindow(Objectives objectives, Callback close, Callback purchase) override;
    void ShowPvpEventWindow(Callback complete) override;
    void ShowStartBoosterPresent(StartBoosterType type, Callback close);
    void ShowInGameBoosterPresent(InGameBoosterType type, Callback close);
    /// Cover the board with the background of the level, and uncover it.
    void ShowBoardHide();
    void HideBoardHide();

    /// Returns null if there is no template for the panel.
    IGoalsPanel* GetGoalsPanel() override;
    IBoostersPanelControl* GetBoostersPanel() override;
    /// Adds a panel that leaves the screen while the bank is open.
    void AddHideableElement(IUIElementHideable& element) { hideableElements.push_back(&element); }

    void AddWindowLock(std::shared_ptr<const ILock> queueLock) override;
    bool IsLocked() const override { return windowLocks.IsLocked(); }

    void DestroyPanels();
    void Destroy();

private:
    template <class T>
    T* Find(std::string_view name = T::Name) const {
        const auto found = windows.find(name);
        return found == windows.end() ? nullptr : dynamic_cast<T*>(found->second.Get());
    }
    template <class T>
    T& Construct();
    template <class T, class... Args>
    T& Open(Args&&... args);
    template <class T>
    T* GetPanel(std::string_view name = T::Name);

    template <class T>
    bool IsVisible() const;
    bool IsAnyVisible(WindowTraits trait) const;
    bool AreSettingsOpen() const;
    template <class... Controls>
    void Close();
    void CloseAll(WindowTraits trait);
    /// Closes all windows with GivesWay, and drops those that wait to be opened.
    void DestroyBuyWindows();
    /// Closes the quit window, the purchase of a booster, and the settings.
    void CloseForLevelEnd();

    void ShowBuyStartBooster(StartBoosterType type);
    void ShowOutOfMoves(Objectives objectives, Callback close, Callback purchase, bool isKnown = false);
    /// Applies the look for the difficulty of the level.
    void ApplyDifficulty(const IUIWindowControl& window) const;
    /// Opens the bank. `goBack` is called when it closes, whether the player has paid or not. `missing`: the bank
    /// closes as soon as the player has so many more coins; 0 = it stays open; below 0 = the same, and the player has
    /// opened it on their own.
    void ShowBank(Callback goBack, int missing);

    const Board& board;
    const GetController getController;
    IUIWindowFactory& windowFactory;
    IObjectIconFactory& iconFactory;
    IBrixMetaGame& metaGame;
    TooltipsController& tooltips;

    std::map<std::string_view, Engine::Ref<IUIWindowControl>> windows; // last one of each name
    std::vector<Engine::Ref<IUIElementHideable>> hideableElements;
    std::deque<Callback> windowQueue; // open windows at the end of the level: one per frame, while no lock holds
    LockStack windowLocks;
    Callback showRestart, offerMoves;
    Base::Connection previewState, bankState;
    bool hasShownOutOfMovesBanner = false;
    bool isMusicDamped = false;
};

} // namespace Puzzle::Match3
