#pragma once

#include "puzzle/data/LevelData.h"
#include "puzzle/game/Features.h"
#include "puzzle/game/GameRules.h"

#include <algorithm>
#include <string>
#include <vector>

// Objects without behaviour, for tests of boards, cells and borders. TestBoard records the signals that they raise.
namespace Layers {

using namespace Puzzle;
using OrderedSerializer::IOrderedSerializer;

/// Parameter of features: objects with the same number can't be in one cell.
class Group : public OrderedSerializer::DataClass<Group, IGroupParameter> {
public:
    int number = 0;

    explicit Group(int number) : number(number) {}
    bool CanAttachSibling(const IGroupParameter& target) const override {
        return number != static_cast<const Group&>(target).number;
    }
    void Serialize(IOrderedSerializer& s) override { s.AddAny(number); }
};

class SealData : public CellObjectComponentData<SealData> {
public:
    static constexpr std::string_view Name = "Seal";
};

/// Component that keeps objects with the same or a higher priority out of its owner's cell.
class Seal : public CellObjectComponent<SealData> {
public:
    using CellObjectComponent::CellObjectComponent;
    bool CanAttachSibling(const ICellObject& other) const override { return other.Priority() < Owner()->Priority(); }
};

class SealFeature : public CellObjectComponentFeature<SealFeature, Seal> {};

template <int priority>
class LayerData : public CellObjectData<LayerData<priority>> {
public:
    static constexpr std::string_view Name =
        std::string_view("Layer 0Layer 1Layer 2Layer 3Layer 4Layer 5").substr(priority * 7, 7);
};

template <int priority>
class Layer : public CellObject<LayerData<priority>> {
public:
    explicit Layer(const Origin& origin) : CellObject<LayerData<priority>>(origin, priority) {
        if (priority == 4) this->template Add<Seal>();
    }
};

template <int priority>
class LayerFeature : public CellObjectFeature<LayerFeature<priority>, Layer<priority>> {};

/// Part of a Box, which covers two by two cells.
class BoxPartData : public CellObjectData<BoxPartData> {
public:
    static constexpr std::string_view Name = "BoxPart", Guid = "B55CAEA7-A48A-4FF9-BB28-1D050A0EAFE0";
};

class BoxPart : public CellObject<BoxPartData> {
public:
    using CellObject::CellObject;
};

class BoxPartFeature : public CellObjectFeature<BoxPartFeature, BoxPart> {};

class BoxData : public CellObjectData<BoxData> {
public:
    static constexpr std::string_view Name = "Box", Guid = "82A2B375-8A3E-4643-946F-B75A9E7F7C9A";
};

class Box : public CellObject<BoxData> {
public:
    explicit Box(const Origin& origin) : CellObject(origin, 2) { Add<Seal>(); }

protected:
    void OnPreInit() override {
        CellObject::OnPreInit();
        MakeMaster({{0, 1}, {1, 1}, {1, 0}}, std::make_shared<BoxPartData>());
    }
};

class BoxFeature : public CellObjectFeature<BoxFeature, Box> {};

template <int priority>
class WallData : public BorderObjectData<WallData<priority>> {
public:
    static constexpr std::string_view Name = priority == 2 ? "Low" : "High";
};

template <int priority>
class Wall : public BorderObject<WallData<priority>> {
public:
    explicit Wall(const Origin& origin) : BorderObject<WallData<priority>>(origin, priority) {}
};

template <int priority>
class WallFeature : public BorderObjectFeature<WallFeature<priority>, Wall<priority>> {};

std::shared_ptr<GameRules> MakeRules();

inline std::shared_ptr<LevelData> MakeLevel(int width, int height) {
    auto level = std::make_shared<LevelData>();
    level->GameData = std::make_shared<GameData>();
    level->GameData->BoardData = std::make_shared<BoardData>(width, height);
    return level;
}

/// Running game, of 4 x 4 cells by default. TakeEvents() returns the signals since its last call, as "signal object".
/// The object itself reports a new owner as "owner", the board as "moved". "seen" and "unseen" are the signals
/// CellObjectObserverAdded and CellObjectObserverDestroyed of the board.
class TestBoard {
public:
    explicit TestBoard(const std::shared_ptr<LevelData>& level = MakeLevel(4, 4)) : game(MakeRules(), level) {
        game.Start();
        auto& board = game.Board();
        const auto record = [this](const char* event) {
            return [this, event](const auto& object, auto&&...) { Record(event, object); };
        };
        board.CellObjectAdded.Subscribe(record("added")).Release();
        board.CellObjectObserverAdded.Subscribe(record("seen")).Release();
        board.CellObjectDestroyed.Subscribe(record("destroyed")).Release();
        board.CellObjectObserverDestroyed.Subscribe(record("unseen")).Release();
        board.CellObjectOwnerChange.Subscribe(record("moved")).Release();
        board.BorderObjectAdded.Subscribe(record("added")).Release();
        board.BorderObjectDestroyed.Subscribe(record("destroyed")).Release();
        board.BorderObjectOwnerChange.Subscribe(record("moved")).Release();
        for (Cell& cell : board.AllCells()) {
            cell.ObjectAttached.Subscribe(record("attached")).Release();
            cell.ObjectDetached.Subscribe(record("detached")).Release();
        }
    }

    Cell& At(int x, int y) { return *game.Board().GetCell(CellPosition{x, y}); }
    Border& BorderAt(int x, int y) { return *game.Board().GetBorder(BorderPosition{x, y}); }

    template <class Data>
    auto& Make() {
        auto& object = *game.Factory().Build(Data());
        const auto record = [&](const char* event) {
            return [this, event, &object](auto&&...) { Record(event, object); };
        };
        object.Died.Subscribe(record("died")).Release();
        object.Released.Subscribe(record("released")).Release();
        object.OwnerChanged.Subscribe(record("owner")).Release();
        return object;
    }

    /// Puts a new object into a cell or on a border.
    template <class Data>
    auto& Put(auto& cellOrBorder) {
        auto& object = Make<Data>();
        cellOrBorder.Attach(object);
        return object;
    }

    std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }

    Game game;

private:
    void Record(const char* event, const auto& object) {
        events.push_back(std::string(event) + " " + object.TypeId().Id);
    }

    std::vector<std::string> events;
};

} // namespace Layers
