#pragma once

#include "puzzle/features/Command.h"
#include "puzzle/game/Entity.h"
#include "puzzle/game/Features.h"
#include "puzzle/geometry/CellPosition.h"
#include "puzzle/values/ValueRef.h"

/// What the player does, as input hands it to a game and as replays keep it, and what views hear of it.
namespace Puzzle::Match3 {

/// The start of a gesture, in cells from the centre of the cell where it began.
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

/// A finger passes over a cell.
class DragCommand : public Command<DragCommand> {
public:
    static constexpr std::string_view FeatureName = "Drag", Guid = "BBDAF1AA-E2B4-4A64-ADCB-B6DFD9BE178A",
                                      FeatureGuid = "0421DFDF-0655-4CA7-9742-4473581A234B";
    CellPosition Pos;

    explicit DragCommand(CellPosition pos = {}) : Pos(pos) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Pos); }
    void Execute(Game& game) const;
};

/// Writes to the log who keeps the board from coming to rest.
class StabilityInfoCommand : public Command<StabilityInfoCommand> {
public:
    static constexpr std::string_view FeatureName = "StabilityInfo", Guid = "A1FB130B-195D-4AF3-9AF7-48BA06E221DC",
                                      FeatureGuid = "2488CCC6-A319-49CD-A410-BE0FBA34D524";
    void Execute(Game& game) const;
};

class SwipeCommandFeature : public TunedCommandFeature<SwipeCommandFeature, SwipeCommand> {
public:
    static constexpr std::string_view Guid = "E421C764-9592-4AF8-A89A-E885930A5FF9";

    /// A swipe that begins in a hole, nearer than this to the border of a cell, takes the piece in that cell along.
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

/// Two pieces change places, or the rules refuse it, or they change back. Missing pieces have no valid id.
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

/// Of recordings of tutorials. Nothing raises it.
class SwipeForTutTempEvent : public OrderedSerializer::DataClass<SwipeForTutTempEvent, SwipeEvent> {
public:
    static constexpr std::string_view Guid = "5A7B1C94-3E0D-4B62-9C1F-7D2E86A0F3B5";
    using DataClass::DataClass;
};

/// A finger touches a piece that answers to it.
class TapEvent : public OrderedSerializer::DataClass<TapEvent, OrderedSerializer::IDataStruct> {
public:
    static constexpr std::string_view Guid = "6053E911-60E2-47FF-BD00-8AAED76C555D";
    Puzzle::ObjectId ObjectId;
    bool IsFirstTap = false;

    TapEvent() = default;
    TapEvent(Puzzle::ObjectId objectId, bool isFirstTap) : ObjectId(objectId), IsFirstTap(isFirstTap) {}

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(ObjectId, IsFirstTap); }
};

/// Old recordings have it. Nothing raises it any more.
class DragEvent : public OrderedSerializer::DataClass<DragEvent, OrderedSerializer::IDataStruct> {
public:
    static constexpr std::string_view Guid = "2746444E-653B-496E-9D7B-2A14F0CC67FE";
    Puzzle::ObjectId ObjectId;
    bool IsFirstTap = false;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(ObjectId, IsFirstTap); }
};

} // namespace Puzzle::Match3
