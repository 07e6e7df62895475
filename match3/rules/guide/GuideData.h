#pragma once

#include "puzzle/data/EntityData.h"
#include "puzzle/values/FixedVector2.h"

#include <memory>
#include <string>
#include <vector>

// Stored data of a level's guide.
namespace Puzzle::Match3 {

// Kinds of steps. In the "Apply" kinds, the booster is selected already, and the player has to use it.
namespace GuideStepDataIds {

constexpr std::string_view Match3 = "Match3", Goal = "Goal", Moves = "Moves", Generator = "Generator",
                           Portal = "Portal", Borders = "Borders", BoosterSingle = "BoosterSingle",
                           BoosterAoe = "BoosterAoe", BoosterMove = "BoosterMove", BoosterShuffle = "BoosterShuffle",
                           BoosterVertical = "BoosterVertical", BoosterHorizontal = "BoosterHorizontal",
                           BoosterSingleApply = "BoosterSingleApply", BoosterAoeApply = "BoosterAoeApply",
                           BoosterMoveApply = "BoosterMoveApply", BoosterShuffleApply = "BoosterShuffleApply",
                           BoosterVerticalApply = "BoosterVerticalApply",
                           BoosterHorizontalApply = "BoosterHorizontalApply", BonusActivate = "BonusActivate",
                           BonusCreate = "BonusCreate", BonusCombo = "BonusCombo", BankRobbery = "BankRobbery";

} // namespace GuideStepDataIds

/// Stored step of a guide: its text, and the position of the text on the board.
class GuideStepData : public OrderedSerializer::IVersionedData {
public:
    std::string TextId; // empty = no text
    FixedVector2 TextPosition;

    virtual std::string_view GuideId() const = 0;
    /// Returns all lists of cells that the step contains, so that they can be moved.
    virtual std::vector<std::vector<FixedVector2>*> Cells() { return {}; }

    std::uint8_t Version() const override { return 6; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

/// Step that is not about cells of the board, such as the goals or a booster's button.
class CustomGuideStepData : public OrderedSerializer::DataClass<CustomGuideStepData, GuideStepData> {
public:
    static constexpr std::string_view Guid = "65FC7B40-425D-4E29-8A8E-85F4ED2B6871";
    std::string Id;

    std::string_view GuideId() const override { return Id; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

/// Step about some cells of the board. Additional steps come after all others, when the board offers what they are
/// about.
class CustomM3GuideStepData : public OrderedSerializer::DataClass<CustomM3GuideStepData, GuideStepData> {
public:
    static constexpr std::string_view Guid = "3E143895-D982-43BC-953E-7CB07DA52D23";
    std::string Id;
    std::vector<FixedVector2> SelectionPositions;
    bool IsAdditional = false;

    std::string_view GuideId() const override { return Id; }
    std::vector<std::vector<FixedVector2>*> Cells() override { return {&SelectionPositions}; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

/// Cells of a step, and how they are shown.
struct GuideStepCells {
    std::vector<FixedVector2> SelectionPositions; // highlighted
    std::vector<FixedVector2> SwapPositions, TapPositions;
    bool IsFingerEnabled = false;
    bool IsHardTutorial = true;           // the player can only do the move that is shown
    bool IsUseSpecialTarget = false;      // from now on, seekers fly to violet chips first
    bool RaiseCellObjectsEnabled = false; // highlights only the pieces, not their cells
};

/// Step that asks for a move. Without cells to swap or tap, the player only has to click.
class Match3GuideStepData : public OrderedSerializer::DataClass<Match3GuideStepData, GuideStepData>,
                            public GuideStepCells {
public:
    static constexpr std::string_view Guid = "B8403597-3C04-4D7B-9A51-072177BA03BC";

    std::string_view GuideId() const override { return GuideStepDataIds::Match3; }
    std::vector<std::vector<FixedVector2>*> Cells() override {
        return {&SelectionPositions, &SwapPositions, &TapPositions};
    }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

class GuideBoardComponentData : public BoardComponentData<GuideBoardComponentData> {
public:
    static constexpr std::string_view Name = "GuideBoardComponentFeature",
                                      Guid = "CA01D395-F25E-4BC6-90C1-CF8A3020CC7C";
    std::vector<std::shared_ptr<GuideStepData>> StepDatas;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        s.AddAny(StepDatas);
        if (!s.IsWriter()) std::erase(StepDatas, nullptr); // steps of other versions can't be read
    }

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

} // namespace Puzzle::Match3
