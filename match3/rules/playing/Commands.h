#pragma once

#include "puzzle/features/Command.h"
#include "puzzle/game/Entity.h"
#include "puzzle/game/Features.h"
#include "puzzle/geometry/CellPosition.h"
#include "puzzle/values/ValueRef.h"

// Commands for the player's input, which replays also store, and events that inform views about it.
namespace Puzzle::Match3 {

/// Start point of a swipe, in cells from the centre of the cell in which it began.
struct SwipeOffset {
    float x = 0, y = 0;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) { s.AddAny(x, y); }
};

class SwipeCommand : public Command<SwipeCommand> {
public:
    static constexpr std::string_view FeatureName = "Swipe", Guid = "3D38EAD0-F1E1-4D27-BBF6-1EEFE7A9FC4F";
    CellPosition Pos1, Pos2; // from, to
    SwipeOffset StartSwipeOffset;

    SwipeCommand() = default;
    SwipeCommand(CellPosition pos1, CellPosition pos2, SwipeOffset startSwipeOffset = {})
        : Pos1(pos1), Pos2(pos2), StartSwipeOffset(startSwipeOffset) {}

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Pos1, Pos2, StartSwipeOffset); }
};

class TapCommand : public Command<TapCommand> {
public:
    static constexpr std::string_view FeatureName = "Tap", Guid = "EE191D07-B384-45D9-A619-0F9B701675D4",
                                      FeatureGuid = "512AF36D-36E8-4562-92BA-BAA8400FAF56";
    CellPosition Pos;

    explicit TapCommand(CellPosition pos = {}) : Pos(pos) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Pos); }
    void Execute(Game& game) const;
};

/// Sent when a finger moves over a cell.
class DragCommand : public Command<DragCommand> {
public:
    static constexpr std::string_view FeatureName = "Drag", Guid = "BBDAF1AA-E2B4-4A64-ADCB-B6DFD9BE178A",
                                      FeatureGuid = "0421DFDF-0655-4CA7-9742-4473581A234B";
    CellPosition Pos;

    explicit DragCommand(CellPosition pos = {}) : Pos(pos) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Pos); }
    void Execute(Game& game) const;
};

/// Logs which objects keep the board unstable.
class StabilityInfoCommand : public Command<StabilityInfoCommand> {
public:
    static constexpr std::string_view FeatureName = "StabilityInfo", Guid = "A1FB130B-195D-4AF3-9AF7-48BA06E221DC",
                                      FeatureGuid = "2488CCC6-A319-49CD-A410-BE0FBA34D524";
    void Execute(Game& game) const;
};

class SwipeCommandFeature : public TunedCommandFeature<SwipeCommandFeature, SwipeCommand> {
public:
    static constexpr std::string_view Guid = "E421C764-9592-4AF8-A89A-E885930A5FF9";

    /// If enabled, a swipe that begins in a hole, but near the cell that it leads to, moves the piece in that cell one
    /// cell on. The threshold is the largest distance to the middle of the border between both, in cells.
    ValueRef<bool> IsBorderCorrectionEnabled = false;
    ValueRef<float> BorderCorrectionThreshold = 0.0f;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        TunedCommandFeature::Serialize(s);
        s.AddAny(IsBorderCorrectionEnabled, BorderCorrectionThreshold);
    }

protected:
    void Execute(Game& game, const SwipeCommand& command) const override;

private:
    CellOffset GetSwipeCorrection(const Board& board, const SwipeCommand& swipe) const;
};

/// Raised when two pieces change places, when the rules refuse it (`IsValid` is false), and when the pieces change back
/// (`IsReverse`). The id of a missing piece is ObjectId::Invalid.
class SwipeEvent : public OrderedSerializer::DataClass<SwipeEvent, OrderedSerializer::IDataStruct> {
public:
    static constexpr std::string_view Guid = "C0BE9B29-9805-43C4-8886-3D8635D4D36C";
    bool IsValid = false, IsReverse = false;
    CellPosition From, To;
    ObjectId ObjectA, ObjectB;

    SwipeEvent() = default;
    SwipeEvent(bool isValid, bool isReverse, CellPosition from, CellPosition to, ObjectId a, ObjectId b)
        : IsValid(isValid), IsReverse(isReverse), From(from), To(to), ObjectA(a), ObjectB(b) {}

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        s.AddAny(IsValid, IsReverse, From, To, ObjectA, ObjectB);
    }
};

/// Exists in recordings of tutorials. Never raised now.
class SwipeForTutTempEvent : public OrderedSerializer::DataClass<SwipeForTutTempEvent, SwipeEvent> {
public:
    static constexpr std::string_view Guid = "5A7B1C94-3E0D-4B62-9C1F-7D2E86A0F3B5";
    using DataClass::DataClass;
};

/// Raised when the player touches a piece that reacts to taps. With the controls of SelectThenSwapComponent, a tap that
/// activates the selected piece raises it once more, with `IsFirstTap` false.
class TapEvent : public OrderedSerializer::DataClass<TapEvent, OrderedSerializer::IDataStruct> {
public:
    static constexpr std::string_view Guid = "6053E911-60E2-47FF-BD00-8AAED76C555D";
    Puzzle::ObjectId ObjectId;
    bool IsFirstTap = false;

    TapEvent() = default;
    TapEvent(Puzzle::ObjectId objectId, bool isFirstTap) : ObjectId(objectId), IsFirstTap(isFirstTap) {}

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(ObjectId, IsFirstTap); }
};

/// Exists in old recordings. Never raised now.
class DragEvent : public OrderedSerializer::DataClass<DragEvent, OrderedSerializer::IDataStruct> {
public:
    static constexpr std::string_view Guid = "2746444E-653B-496E-9D7B-2A14F0CC67FE";
    Puzzle::ObjectId ObjectId;
    bool IsFirstTap = false;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(ObjectId, IsFirstTap); }
};

} // namespace Puzzle::Match3
