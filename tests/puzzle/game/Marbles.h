#pragma once

#include "puzzle/data/LevelData.h"
#include "puzzle/game/Features.h"
#include "puzzle/game/GameRules.h"
#include "puzzle/values/ValueRef.h"
#include "serializer/DataClasses.h"

#include <memory>

// A small game for tests, written as the elements of the real one are: coloured marbles rain on a board and fall until
// they lie on something.
namespace Marbles {

using namespace Puzzle;
using OrderedSerializer::IOrderedSerializer;

// Component: colour of a piece.

class TintData : public CellObjectComponentData<TintData> {
public:
    static constexpr std::string_view Name = "Tint", Guid = "CF468A9B-26B7-46E4-9BAD-15043ADF7767";
    int color = 0;

    TintData() = default;
    explicit TintData(int color) : color(color) {}
    void Serialize(IOrderedSerializer& s) override { s.AddAny(color); }
};

class Tint : public CellObjectComponent<TintData> {
public:
    using CellObjectComponent::CellObjectComponent;
};

class TintFeature : public CellObjectComponentFeature<TintFeature, Tint> {
public:
    static constexpr std::string_view Guid = "376461BA-B816-4399-9490-A9C7AC93B02F";
};

// Component: lets a piece fall by one cell every `StepTime` milliseconds while there is room below.

class FallData : public CellObjectComponentData<FallData> {
public:
    static constexpr std::string_view Name = "Fall", Guid = "6D54F8EE-5CAF-4E5A-BBDE-803007E51DCA";
};

class FallFeature;

class Fall : public CellObjectComponent<FallData> {
public:
    Fall(const Origin& origin, const FallFeature& feature) : CellObjectComponent(origin), feature(feature) {}

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

private:
    const FallFeature& feature;
    DeltaTime sinceLastStep;
};

class FallFeature : public CellObjectComponentFeature<FallFeature, Fall> {
public:
    static constexpr std::string_view Guid = "BAAB33B1-A20C-40B1-8C78-552C0D05A1E0";
    ValueRef<int> StepTime = 50;

    void Serialize(IOrderedSerializer& s) override {
        CellObjectComponentFeature::Serialize(s);
        s.AddAny(StepTime);
    }
};

// Piece that has a colour and falls.

class MarbleData : public CellObjectData<MarbleData> {
public:
    static constexpr std::string_view Name = "Marble", Guid = "9DF158C6-C157-422F-86D4-EEAEE8E15256";
    std::shared_ptr<TintData> tint = std::make_shared<TintData>();

    MarbleData() = default;
    explicit MarbleData(int color) : tint(std::make_shared<TintData>(color)) {}
    void Serialize(IOrderedSerializer& s) override { s.AddRequired(tint); }
};

class Marble : public CellObject<MarbleData> {
public:
    explicit Marble(const Origin& origin) : CellObject(origin, 5), tint(*Add<Tint>(Data().tint)), fall(Add<Fall>()) {}

    Tint& tint;
    Fall* const fall;
};

class MarbleFeature : public CellObjectFeature<MarbleFeature, Marble> {
public:
    static constexpr std::string_view Guid = "92866559-C0A7-4825-A026-1625B3888CC3";
};

// Part of the board: puts a marble into a random cell of the top row in each tick, until none are left. If that cell is
// taken, it removes an object from the same column instead.

class RainData : public BoardComponentData<RainData> {
public:
    static constexpr std::string_view Name = "Rain", Guid = "6C788D4E-A38E-4500-BB5A-478496E9E361";
    int marblesLeft = 0;
    void Serialize(IOrderedSerializer& s) override { s.AddAny(marblesLeft); }
};

class Rain : public BoardComponent<RainData> {
public:
    using BoardComponent::BoardComponent;
    void Tick(DeltaTime dt) override;
};

class RainFeature : public BoardComponentFeature<RainFeature, Rain> {
public:
    static constexpr std::string_view Guid = "6BC2C99C-8C17-4C8B-B83F-0D42CBA663C8";
};

// Command of the player: removes the marble of a cell.

class PopCommand : public Command<PopCommand> {
public:
    static constexpr std::string_view FeatureName = "Pop", Guid = "00102896-C274-4EF3-96CF-2A9F35E7A7A5",
                                      FeatureGuid = "8046EE47-CF26-40FD-BE13-07C753A1A041";
    CellPosition position;

    PopCommand() = default;
    explicit PopCommand(CellPosition position) : position(position) {}
    void Serialize(IOrderedSerializer& s) override { s.AddAny(position); }
    void Execute(Game& game) const;
};

/// Returns rules with all features above.
std::shared_ptr<GameRules> MakeRules(int stepTime = 50);

/// Removes the top object of a cell, and lets the marbles above fall.
void Pop(Cell& cell);

/// Returns an empty level into which `marbles` marbles will fall.
std::shared_ptr<LevelData> MakeLevel(int width, int height, int marbles = 0);

void AddDataClasses(OrderedSerializer::DataClasses& classes);

} // namespace Marbles
