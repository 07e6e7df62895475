#pragma once

#include "puzzle/data/EntityData.h"
#include "puzzle/values/FixedVector2.h"

#include <memory>
#include <string>
#include <vector>

/// What a level keeps of the guide through it.
namespace Puzzle::Match3 {

/// The kinds of steps. With "Apply" the player has the booster in his hand already.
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

/// One step: what is said, and where that stands on the board.
class GuideStepData : public OrderedSerializer::IVersionedData {
public:
    std::string TextId; // empty: nothing is said
    FixedVector2 TextPosition;

    virtual std::string_view GuideId() const = 0;
    /// All that it says of cells.
    virtual std::vector<std::vector<FixedVector2>*> Cells() { return {}; }

    std::uint8_t Version() const override { return 6; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

/// A step about something beside the pieces.
class CustomGuideStepData : public OrderedSerializer::DataClass<CustomGuideStepData, GuideStepData> {
public:
    static constexpr std::string_view Guid = "65FC7B40-425D-4E29-8A8E-85F4ED2B6871";
    std::string Id;

    std::string_view GuideId() const override { return Id; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

/// A step about some cells of the board. An additional one waits, after all others, until the board offers what it is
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

/// The cells that a step is about, and how it shows them.
struct GuideStepCells {
    std::vector<FixedVector2> SelectionPositions; // stay bright
    std::vector<FixedVector2> SwapPositions, TapPositions;
    bool IsFingerEnabled = false;
    bool IsHardTutorial = true;      // the player can do nothing but what he is shown
    bool IsUseSpecialTarget = false; // from then on, what flies goes to violet pieces first
    bool RaiseCellObjectsEnabled = false;
};

/// A move that the player is to make, or, without one, something to look at.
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
        if (!s.IsWriter()) std::erase(StepDatas, nullptr); // of other versions
    }

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

} // namespace Puzzle::Match3
