/*
 * Declares three board components with empty records, each with a feature that ties the record to
 * its component. Only the one for cells has behaviour: it gathers pointers to the board's cells in
 * OnInit(), and views read them from there. Two of the features answer true to WorkInEditor(),
 * while the one of LevelEditorExt supplies a default record instead.
 */
#pragma once

#include "puzzle/game/Features.h"

#include <vector>

// Components that a board has only in the level editor, for views that show additional marks there. Levels store their
// empty records.
namespace Puzzle::Match3 {

class EditorBorderPreviewBoardComponentData : public BoardComponentData<EditorBorderPreviewBoardComponentData> {
public:
    static constexpr std::string_view Name = "EditorBorderPreview", Guid = "2C285C18-E1B5-4FF3-BCCB-B0E1B6C04866";
};

class EditorBorderPreview : public BoardComponent<EditorBorderPreviewBoardComponentData> {
public:
    using BoardComponent::BoardComponent;
};

class EditorBorderPreviewBoardComponentFeature
    : public BoardComponentFeature<EditorBorderPreviewBoardComponentFeature, EditorBorderPreview> {
public:
    static constexpr std::string_view Guid = "099E3A8E-8FF2-4069-85CE-10C129CAFF37";
    bool WorkInEditor() const override { return true; }
};

class EditorCellsBoardComponentData : public BoardComponentData<EditorCellsBoardComponentData> {
public:
    static constexpr std::string_view Name = "EditorCells", Guid = "C55F1807-941F-4E02-80A8-13BBEB8BAD38";
};

class EditorCellsBoardComponent : public BoardComponent<EditorCellsBoardComponentData> {
public:
    using BoardComponent::BoardComponent;

    /// In the order of Board::AllCells().
    const std::vector<const Cell*>& AllCells() const { return allCells; }

protected:
    // Until this has run, AllCells() returns an empty list. The list is filled once and not
    // updated later, so it relies on the board keeping its cells at the same addresses.
    void OnInit() override {
        BoardComponent::OnInit();
        for (const Cell& cell : Owner()->AllCells()) allCells.push_back(&cell);
    }

private:
    // Points to the cells of the board without owning them.
    std::vector<const Cell*> allCells;
};

class EditorCellsBoardComponentFeature
    : public BoardComponentFeature<EditorCellsBoardComponentFeature, EditorCellsBoardComponent> {
public:
    static constexpr std::string_view Guid = "8761FFBE-A887-4DD4-97C6-162CBB4E33B7";
    bool WorkInEditor() const override { return true; }
};

class LevelEditorExtBoardComponentData : public BoardComponentData<LevelEditorExtBoardComponentData> {
public:
    static constexpr std::string_view Name = "LevelEditorExt", Guid = "E812F517-43EC-497B-A4BE-6CB139F59497";
};

class LevelEditorExt : public BoardComponent<LevelEditorExtBoardComponentData> {
public:
    using BoardComponent::BoardComponent;
};

class LevelEditorExtBoardComponentFeature
    : public BoardComponentFeature<LevelEditorExtBoardComponentFeature, LevelEditorExt> {
public:
    static constexpr std::string_view Guid = "8AFC1205-3A7F-4A6B-BA5B-20BE32264E0F";
    // Hands out the same shared record at each call, so a change made through one returned pointer
    // is seen through the others.
    std::shared_ptr<IBoardComponentData> DefaultData() const override { return data; }

private:
    std::shared_ptr<LevelEditorExtBoardComponentData> data = std::make_shared<LevelEditorExtBoardComponentData>();
};

} // namespace Puzzle::Match3
