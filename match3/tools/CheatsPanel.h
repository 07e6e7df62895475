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

/// Lets developers change a level while it is played, and see what goes on in it. Everything goes through the game as
/// commands, so a recording of it stays true.
class CheatsPanel final : public Engine::Component {
public:
    /// Further buttons, for what lies beyond this level.
    void Init(const PlayedLevel& newLevel, const std::vector<ToolWindow::Button>& more);
    /// For whoever wants to ask before it keeps a replay.
    void ShowSaveReplayConfirmation(std::function<void()> saveAction);

protected:
    void Update() override;
    void Disabled() override;

private:
    using CellCheat = std::function<void(CellPosition)>;

    template <class T>
    void Send(T command) const;
    void FillMenu(const std::vector<ToolWindow::Button>& more);
    void FillCellCheats();
    void FillBoosters();
    void FillSpeeds();
    void ListSpeeds();
    /// By so many steps of the table, while the board is in sight.
    static void ChangeSpeed(int steps);
    void FillInfo();
    /// What it says changes while it is open.
    void FollowInfo();
    void CoverGoals();
    void ShowStatistics() const;
    /// The level editor tries a level, and comes back after that.
    bool IsTrial() const;
    void Win() const;
    void FillLevels();
    /// Those of one chain, below the names of all chains.
    void ListLevels(const std::string& chosen, const std::string& wanted);
    void Open(void (CheatsPanel::*fill)());

    /// From now on each touch of the board does this. None: the game has the touches again.
    void Select(const std::string& name, CellCheat cheat);
    bool IsOpen(CellPosition cell, const char* complaint) const;
    // False when the cell is locked.
    bool Clean(CellPosition cell) const;
    bool PutPiece(const std::string& feature, int control, CellPosition cell) const;
    void RegisterInput();
    bool UseKeys(CellPosition cell, const HeldKeys& keys) const;

    /// Whoever goes on to another level by the panel finds it closed there, but in a trial as he left it.
    void Launch(std::shared_ptr<IMatch3SessionData> data) const;
    void PlayLevel(const std::string& uid) const;
    /// 1: the next one of its chain, -1: the one before.
    void PlayNeighbour(int step) const;
    void ShowBackground() const;

    std::optional<PlayedLevel> level;
    Match3CheatGameSessionArgs* args = nullptr; // of that level, for the next one
    std::optional<ToolWindow> menu, page;
    Engine::Ref<Engine::SceneObject> openButton, slower, faster, editorButton;
    Engine::Ref<Engine::Text> state, statistics;
    float selectedSpeed = 1; // which counts with "OK"
    std::string selectedName;
    CellCheat selected;
    std::int64_t lastUnstableFrame = 0;
    bool isInfoOpen = false, isInfoOld = false;
    Base::Connections events;
};

} // namespace Puzzle::Match3
