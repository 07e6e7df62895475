#pragma once

#include "engine/scene/Component.h"
#include "match3/screen/session/LevelTools.h"
#include "match3/tools/ToolWindow.h"
#include "match3/view/input/UserInputBroker.h"

#include <optional>

namespace Engine {
class Text;
}

namespace Puzzle::Match3 {

struct Match3CheatGameSessionArgs;

/// Panel with which developers change a running level, and look into it. All changes are commands to the game, so
/// recordings of the level stay valid.
class CheatsPanel final : public Engine::Component {
public:
    /// `extraButtons` are added to the menu.
    void Init(const PlayedLevel& newLevel, const std::vector<ToolWindow::Button>& extraButtons);
    /// Asks the developer whether to save a replay, and calls `saveAction` if they agree.
    void ShowSaveReplayConfirmation(std::function<void()> saveAction);

protected:
    void Update() override;
    void Disabled() override;

private:
    using CellCheat = std::function<void(CellPosition)>;

    template <class T>
    void Send(T command) const;
    void FillMenu(const std::vector<ToolWindow::Button>& extraButtons);
    void FillCellCheats();
    void FillBoosters();
    void FillSpeeds();
    void ListSpeeds();
    /// Moves by `steps` in the table of speeds.
    static void ChangeSpeed(int steps);
    void FillInfo();
    /// Updates the page with information when the level changes.
    void FollowInfo();
    void CoverGoals();
    void ShowStatistics() const;
    /// Whether the level editor has started the level for a trial.
    bool IsTrial() const;
    void Win() const;
    void FillLevels();
    /// Lists the levels of a chain that contain `search`, below buttons for all chains.
    void ListLevels(const std::string& chainName, const std::string& search);
    void Open(void (CheatsPanel::*fill)());

    /// Calls `cheat` for each touch of a cell from now on. Null: the game gets the touches again.
    void Select(const std::string& name, CellCheat cheat);
    bool IsOpen(CellPosition cell, const char* warning) const;
    // Returns false if the cell is locked.
    bool Clean(CellPosition cell) const;
    bool PutPiece(const std::string& feature, int control, CellPosition cell) const;
    void RegisterInput();
    bool UseKeys(CellPosition cell, const HeldKeys& keys) const;

    /// Starts another level, or this one again. In a trial, this panel stays open or closed there as it is now; else it
    /// is closed.
    void Launch(std::shared_ptr<IMatch3SessionData> data) const;
    void PlayLevel(const std::string& uid) const;
    /// 1: next level of the chain, -1: previous one.
    void PlayNeighbour(int step) const;
    void ShowBackground() const;

    std::optional<PlayedLevel> level;
    Match3CheatGameSessionArgs* args = nullptr; // options of this level, which a trial passes on to the next one
    std::optional<ToolWindow> menu, page;
    Engine::Ref<Engine::SceneObject> openButton, slower, faster, editorButton;
    Engine::Ref<Engine::Text> state, statistics;
    float selectedSpeed = 1; // applied with "OK"
    std::string selectedName;
    CellCheat selected;
    std::int64_t lastUnstableFrame = 0;
    bool isInfoOpen = false, isInfoOutdated = false;
    Base::Connections events;
};

} // namespace Puzzle::Match3
