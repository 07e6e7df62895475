#pragma once

#include "base/Lifetime.h"
#include "engine/time/OwnRoutine.h"
#include "match3/editor/LevelEditor.h"
#include "match3/editor/LevelSheet.h"
#include "match3/session/Session.h"
#include "match3/tools/ToolWindow.h"

namespace Puzzle::Match3 {

class Match3Service;

/// Panel for the level as a whole, with its goals and seed, and the pages on which designers open, check, save and try
/// levels.
class EditorPages final {
public:
    using Act = std::function<void()>;
    struct Screen {
        LevelEditor& editor;
        Match3Service& service;
        IMatch3SessionsController& controller;
        ToolWindow &level, &goals; // whole panel, and the small one that stays beside other editors
        bool isWide;               // the panel is high, so its buttons can be larger
        std::function<ToolWindow::Button(const FeatureControl&)> makeButton; // for a tool for the whole level
    };
    explicit EditorPages(Screen screen);
    EditorPages(const EditorPages&) = delete;

    void Draw();
    /// Must be called each frame.
    void Update();
    bool IsOpen() const { return page.IsShown(); }
    void Close();
    /// Shows the seed of the level in place of the one that was typed.
    void ResetSeedField();
    void ShowLineMenu(CoordGridDirection direction, int line, Base::Vector2 screenPoint);
    /// Opens the next level of the chain (1) or the previous one (-1). First asks whether to save changes.
    void Move(int step);
    /// Calls `act`, which replaces the open level. If there are unsaved changes, first asks whether to save them.
    void LeaveLevel(const Act& act) { AskToSave(!CommitInput().IsSaved(), act); }

private:
    /// Saves what was entered in open windows to the level, and returns the level.
    EditedLevel& CommitInput() const {
        editor->SaveInput.Raise();
        return editor->Edited;
    }
    void DrawGoals(ToolWindow& panel, const ToolWindow::Button& versionButton);
    std::vector<ToolWindow::Button> SeedButtons();
    void OpenPage(const std::function<void()>& fill);
    void ClosePage();
    void FillLevels();
    void ListLevels(const std::string& filter);
    void FillFolders(const std::string& initialFolder);
    void FillSheet(const std::shared_ptr<LevelChain>& chain);
    struct NewLevel {
        int Width = 9, Height = 9, Seed = 0;
        bool IsSeedRandom = true;
        std::vector<std::int32_t> Seeds() const {
            return IsSeedRandom ? std::vector<std::int32_t>() : std::vector<std::int32_t>{Seed};
        }
    };
    void FillNew(const NewLevel& initial);
    void OpenNew(const std::shared_ptr<LevelData>& level);
    void FillSaveAs();
    void FillNames(const std::string& presentChain, const std::string& presentName);
    void FillBot();
    void Ask(const std::string& title, const std::string& question, Act yes, Act no);
    void ShowMessage(const std::string& text);
    void Open(const std::string& uid);
    /// Like LeaveLevel(), but for leaving the editor or trying the level: asks whenever there were any steps, even if
    /// they changed nothing.
    void EndEditLevel(const Act& act) { AskToSave(CommitInput().HasSteps(), act); }
    /// Calls `act`. If there are changes, first asks whether to save them.
    void AskToSave(bool hasChanges, const Act& act);
    /// Returns true if the level has no problems; else shows them.
    bool Validate() { return !ShowProblems(CommitInput().Validate()); }
    /// Opens a page with the problems. Returns false if there are none.
    bool ShowProblems(const ProblemList& problems);
    /// Saves the level, and then calls `done`. For a level without a file, opens the page "save as" instead, and never
    /// calls `done`.
    void Save(const Act& done = {});
    void Write(const Act& done);
    void PrepareTrial();
    void Play();

    LevelEditor* const editor;
    Match3Service* const service;
    IMatch3SessionsController* const controller;
    ToolWindow *const levelPanel, *const goalsPanel;
    const bool isWide;
    const float rowHeight; // on the panel of the level
    const std::function<ToolWindow::Button(const FeatureControl&)> makeButton;
    ToolWindow lineMenu, page;
    SheetsClient sheets;
    std::unique_ptr<LevelSheet> sheet;
    const std::shared_ptr<int> seed = std::make_shared<int>(0); // as typed; only used when it is applied
    std::function<bool()> frameTask;                            // called each frame until it returns false
    Engine::OwnRoutine pictureRoutine;
    Base::Lifetime lifetime; // of callbacks that may come late
};

} // namespace Puzzle::Match3
