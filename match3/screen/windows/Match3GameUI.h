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

/// Decides which window of a level opens when, what follows it and what it closes. It lives as long as the level and
/// takes its windows along.
class Match3GameUI final : public IMatch3GameUI {
public:
    /// Asked each time, since a level may get another controller while it is played.
    using GetController = std::function<IGameController&()>;

    Match3GameUI(const Board& board, GetController getController, IUIWindowFactory& windowFactory,
                 IObjectIconFactory& iconFactory, IBrixMetaGame& metaGame, TooltipsController& tooltips);
    Match3GameUI(const Match3GameUI&) = delete;
    ~Match3GameUI() override { Destroy(); }

    /// The player wants the next level.
    Base::Signal<> PlayNextLevel;
    /// A window that lies over the game opens or closes: the music makes room for it.
    Base::Signal<bool> MusicDamped;

    /// Each frame.
    void Update();

    void ShowGoalsPreview(ViewContext& context, const ILevelObjectivesBoardComponent& objectives) override;
    /// Without a preview.
    void StartGamePlay();

    void CreateSettingsPanel(Callback onQuit) override;
    void ToggleSettingsPanel() override;
    /// Leaves what is open. Answers whether there was something to leave.
    bool AnswerBackButton();

    void ShowVictory(int rewardMoney, int rewardEnergy, Callback complete, Callback playNext) override;
    void ShowComplete(Callback complete, Callback startReward,
                      std::function<void(int count, int total)> rewardProgressChanged) override;
    /// Over the complete window, and while the board celebrates after it.
    void ShowSkipButton(Callback skip);
    void ShowLose(Callback close);
    void ShowQuitWindow(Objectives objectives, Callback quit, Callback play) override;
    /// Nothing happens while a window is open, or the settings are, and in the celebration of a won level.
    void ShowQuitByEscape(Objectives objectives, Callback quit, Callback play);
    bool IsWindowOpen() const override;
    void ShowRestartPanel(Callback restart, Callback quit) override;
    void ShowBuyInGameBooster(InGameBoosterType type, std::function<void(InGameBoosterType)> purchased) override;
    void ShowBoosterCaption(InGameBoosterType type, std::function<void(bool)> answer) override;
    void HideBoosterCaption() override;
    Engine::SceneObject* UseBoosterButton() const override;
    void ShowBoosterHint(IInGameBoosterItemView& booster, const std::string& text) override;
    void ShowOutOfMovesWindow(Objectives objectives, Callback close, Callback purchase) override;
    void ShowPvpEventWindow(Callback complete) override;
    void ShowStartBoosterPresent(StartBoosterType type, Callback close);
    void ShowInGameBoosterPresent(InGameBoosterType type, Callback close);
    void ShowBoardHide();
    void HideBoardHide();

    /// Null where there is no such panel.
    IGoalsPanel* GetGoalsPanel() override;
    IBoostersPanelControl* GetBoostersPanel() override;
    /// A component that is out of the way while the bank is open.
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
    /// Also what waits for its turn.
    void DestroyBuyWindows();
    void MakeWay();

    void ShowBuyStartBooster(StartBoosterType type);
    void ShowOutOfMoves(Objectives objectives, Callback close, Callback purchase, bool isKnown = false);
    /// As the level wants it.
    void Dress(const IUIWindowControl& window) const;
    /// Whether the player pays or not, he comes back to where he was. With what he is missing the bank closes as soon
    /// as he has that; below 0: he has asked for the bank himself.
    void ShowBank(Callback goBack, int missing);

    const Board& board;
    const GetController getController;
    IUIWindowFactory& windowFactory;
    IObjectIconFactory& iconFactory;
    IBrixMetaGame& metaGame;
    TooltipsController& tooltips;

    std::map<std::string_view, Engine::Ref<IUIWindowControl>> windows; // the last one of each name
    std::vector<Engine::Ref<IUIElementHideable>> hideableElements;
    std::deque<Callback> waiting; // to open their windows, one a frame, when nothing flies any more
    LockStack windowLocks;
    Callback showRestart, offerMoves;
    Base::Connection previewState, bankState;
    bool hasToldOutOfMoves = false; // in this level
    bool isMusicDamped = false;
};

} // namespace Puzzle::Match3
