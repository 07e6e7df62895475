#pragma once

#include "base/Lifetime.h"
#include "engine/time/OwnRoutine.h"
#include "match3/editor/LevelEditor.h"
#include "match3/editor/LevelSheet.h"
#include "match3/session/Session.h"
#include "match3/tools/ToolWindow.h"

namespace Puzzle::Match3 {

class Match3Service;

/// The level as a whole: its panel with goals and seed, and the pages on which levels are opened, checked, saved and
/// tried.
class EditorPages final {
public:
    using Act = std::function<void()>;
    struct Screen {
        LevelEditor& editor;
        Match3Service& service;
        IMatch3SessionsController& controller;
        ToolWindow &level, &goals; // its panel, and what stays of it beside other editors
        std::function<ToolWindow::Button(const FeatureControl&)> lookOf; // of the tools for all of it
    };
    explicit EditorPages(Screen screen);
    EditorPages(const EditorPages&) = delete;

    void Draw();
    /// In each frame.
    void Update();
    bool IsOpen() const { return page.IsShown(); }
    void Close();
    /// The level's own, in place of what is typed.
    void TakeSeed();
    void ShowLineMenu(CoordGridDirection direction, int line, Base::Vector2 screenPoint);
    void Move(int step);
    /// Lets the designer save the level first, if another one is to take its place and something would be lost.
    void Leave(const Act& act) { AskToSave(!editor->Edited.IsSaved(), act); }

private:
    void DrawGoals(ToolWindow& panel, const ToolWindow::Button& version);
    std::vector<ToolWindow::Button> SeedButtons();
    void OpenPage(const std::function<void()>& fill);
    void FillLevels();
    void ListLevels(const std::string& filter);
    void FillFolders(const std::string& present);
    void FillSheet(const std::shared_ptr<LevelChain>& chain);
    struct NewLevel {
        int Width = 9, Height = 9, Seed = 0;
        bool IsSeedRandom = true;
        std::vector<std::int32_t> Seeds() const {
            return IsSeedRandom ? std::vector<std::int32_t>() : std::vector<std::int32_t>{Seed};
        }
    };
    void FillNew(const NewLevel& present);
    void OpenNew(const std::shared_ptr<LevelData>& level);
    void FillSaveAs();
    void FillNames(const std::string& presentChain, const std::string& presentName);
    void FillBot();
    void Ask(const std::string& title, const std::string& question, Act yes, Act no);
    void Tell(const std::string& text);
    void Open(const std::string& uid);
    /// From the editor, where whoever has worked is asked, whatever came of it.
    void EndEditLevel(const Act& act) { AskToSave(editor->Edited.HasSteps(), act); }
    void AskToSave(bool isAsked, const Act& act);
    bool Validate() { return IsFaultless(editor->Edited.Validate()); }
    /// If not, he reads what is wrong.
    bool IsFaultless(const ProblemList& problems);
    /// Goes on with `done` as soon as it is saved.
    void Save(const Act& done = {});
    void Write(const Act& done);
    void GoPlaying();
    void Play();

    LevelEditor* const editor;
    Match3Service* const service;
    IMatch3SessionsController* const controller;
    ToolWindow *const levelPanel, *const goalsPanel;
    const std::function<ToolWindow::Button(const FeatureControl&)> lookOf;
    ToolWindow lineMenu, page;
    SheetsClient sheets;
    std::unique_ptr<LevelSheet> sheet;
    const std::shared_ptr<int> seed = std::make_shared<int>(0); // as it is typed; it counts when it is applied
    std::function<bool()> work;                                 // goes on from frame to frame until it answers false
    Engine::OwnRoutine picturing;
    Base::Lifetime lifetime; // of what comes late
};

} // namespace Puzzle::Match3
