#pragma once

#include "match3/tools/ToolWindow.h"
#include "merge/board/MergeController.h"

/// What developers do to a merge board, whoever runs it.
class MergeCheats final {
public:
    /// From now on the key E spends all energy of the board that is played.
    MergeCheats();

    /// A panel for this board; null closes it.
    void Show(MergeGame::MergeController* newMerge);
    bool IsShown() const { return page.IsShown(); }

private:
    void Fill();
    void FillItems();
    void FillBundles();
    void FillQuests();
    void FillMoments();
    /// What the shop sells for coins, from the designers' table.
    void ReadGoods();
    /// What designers call so in their lists: an item, or energy.
    void PutNamed(const std::string& name);
    MergeGame::BoardLogic& Board() const { return merge->Board(); }
    /// Ends the panel, too: the player wants to see what it does.
    Puzzle::Match3::ToolWindow::Button Act(const std::string& name, std::function<void()> act);

    Puzzle::Match3::ToolWindow page{"Merge board", {0, 150}, {1000, 1300}};
    Engine::Ref<MergeGame::MergeController> merge;
    std::optional<std::string> firstBundle; // of the two that are to be offered
    std::string typed;                      // the name of an item
    std::string energy = "3";               // from which on the player is told how to get more
    Base::Connection keys;
};
