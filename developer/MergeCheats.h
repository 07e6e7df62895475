#pragma once

#include "match3/tools/ToolWindow.h"
#include "merge/board/MergeController.h"

/// Cheats for a merge board, in the whole game or alone.
class MergeCheats final {
public:
    /// From then on, the key E spends all energy of the running board.
    MergeCheats();

    /// Opens the panel for this board. Closes the panel if the board is null or hasn't started.
    void Show(MergeGame::MergeController* newMerge);
    bool IsShown() const { return page.IsShown(); }

private:
    void Fill();
    void FillItems();
    void FillBundles();
    void FillQuests();
    void FillMoments();
    /// Replaces the goods that the shop sells for coins by those of a table in the folder of the player's data.
    void ReadGoods();
    /// Adds something by the name that it has in the designers' tables: energy at once, an item at the next touch.
    void AddByName(const std::string& name);
    MergeGame::BoardLogic& Board() const { return merge->Board(); }
    /// Returns a button that closes the panel before it acts, so that the developer sees the effect.
    Puzzle::Match3::ToolWindow::Button ActionButton(const std::string& name, std::function<void()> action);

    Puzzle::Match3::ToolWindow page{"Merge board", {0, 150}, {1000, 1300}};
    Engine::Ref<MergeGame::MergeController> merge;
    std::optional<std::string> firstBundle; // chosen already, while the second one is still to be chosen
    std::string itemName;                   // as in the designers' tables
    std::string energy = "3";               // typed amount; with so little, the player is told how to get more
    Base::Connection keys;
};
