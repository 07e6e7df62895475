#pragma once

#include "base/Function.h"
#include "match3/rules/elements/Color.h"
#include "puzzle/data/CellObjectGroupData.h"
#include "puzzle/values/Fixed.h"

#include <limits>
#include <memory>
#include <string>
#include <vector>

namespace Puzzle {
class Game;
class ProblemList;
class StateDigest;
} // namespace Puzzle

namespace Puzzle::Match3 {

class EmitLimitApplicator;

/// The colour of the piece that a record describes, if it has one.
Color ColorOf(const ICellObjectData& data);

/// The item on which a random number falls, or null: each takes a share of the numbers as large as its `Weight`. The
/// list is one of pointers.
template <class Item>
Item RandomWithWeight(const std::vector<Item>& items, std::int32_t random) {
    std::int64_t total = 0;
    for (auto& item : items) total += item->Weight;
    if (random < 0 || total <= 0) return nullptr;
    std::int64_t left = random % total;
    for (auto& item : items)
        if ((left -= item->Weight) < 0) return item;
    return nullptr;
}

/// Gives a spawner the pieces of a preset, one after the other.
class ICellObjectEmitIterator {
public:
    virtual ~ICellObjectEmitIterator() = default;

    /// The record of the next piece. Null when there is none to give now.
    virtual const ICellObjectData* GetNext() = 0;

    virtual void AddState(StateDigest& digest) const = 0;
};

enum class EmitPresetType : std::int32_t { Chance = 0, Cyclic = 1 };

/// Says which pieces spawners make.
class IEmitPreset : public OrderedSerializer::IVersionedData {
public:
    using Objects = std::vector<std::shared_ptr<ICellObjectData>>;

    std::string Id;

    /// What the designer wants shown of the pieces to come.
    Objects LikelyObjects;

    /// Whether players see the spawners that use it.
    bool Visible = false;

    virtual EmitPresetType Type() const = 0;
    virtual Objects AllObjects() const = 0;

    /// For one spawner. Pieces whose limit is reached are left out. `offlimit` goes on when none is left to choose;
    /// both may be null.
    virtual std::unique_ptr<ICellObjectEmitIterator>
    GetEmitIterator(Game& game, const EmitLimitApplicator* limits,
                    std::unique_ptr<ICellObjectEmitIterator> offlimit) const = 0;

    /// What players may be shown of the pieces to come: the designer's choice, else the coloured ones.
    Objects GetLikelyObjects(int count = std::numeric_limits<int>::max()) const;

    bool CanSpawnObjectType(const CellObjectGroupData& pattern) const;
    virtual void Validate(const std::string& presetName, ProblemList& reporter) const;

    /// Leaves out the pieces that fail a test.
    virtual void Keep(const std::function<bool(const ICellObjectData&)>& test) = 0;

protected:
    virtual Objects MostLikelyFirst() const { return AllObjects(); }
};

/// A piece and how often it comes.
class EmitChanceData final : public OrderedSerializer::DataClass<EmitChanceData> {
public:
    static constexpr std::string_view Guid = "1DE74BB9-5B48-4B4E-A859-3E028AA78A70";
    std::int32_t Weight = 0;
    std::shared_ptr<ICellObjectData> ObjectPattern;

    EmitChanceData() = default;
    EmitChanceData(std::int32_t chance, std::shared_ptr<ICellObjectData> objectPattern)
        : Weight(chance), ObjectPattern(std::move(objectPattern)) {}

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Weight, ObjectPattern); }
};

/// Draws each piece by chance.
class EmitChancePreset final : public OrderedSerializer::DataClass<EmitChancePreset, IEmitPreset> {
public:
    static constexpr std::string_view Guid = "ED0783A6-6E59-4DC0-BF70-65CD46D94990";
    using EmitChances = std::vector<std::shared_ptr<EmitChanceData>>;
    EmitChances Chances;

    EmitChancePreset() = default;
    explicit EmitChancePreset(EmitChances chances) : Chances(std::move(chances)) {}

    EmitPresetType Type() const override { return EmitPresetType::Chance; }

    /// A board that balances itself has a say in what comes.
    std::unique_ptr<ICellObjectEmitIterator>
    GetEmitIterator(Game& game, const EmitLimitApplicator* limits,
                    std::unique_ptr<ICellObjectEmitIterator> offlimit) const override;

    /// The same chances, but of the pieces in `filter` only the likeliest keeps its own. Those of the others are
    /// multiplied by `decrement`.
    EmitChances IncrementFirstItemChances(const Objects& filter, Fixed decrement) const;

    void Validate(const std::string& presetName, ProblemList& reporter) const override;
    void Keep(const std::function<bool(const ICellObjectData&)>& test) override;
    std::uint8_t Version() const override { return 2; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    Objects AllObjects() const override;
    Objects MostLikelyFirst() const override;
};

/// Draws by the chances of a preset and nothing else. It must not outlive the preset, which itself gives one that
/// follows the balance of the board.
class EmitChanceIterator : public ICellObjectEmitIterator {
public:
    EmitChanceIterator(const EmitChancePreset& preset, Game& game, const EmitLimitApplicator* limits,
                       std::unique_ptr<ICellObjectEmitIterator> offlimit)
        : game(game), offlimit(std::move(offlimit)), preset(preset), limits(limits) {}

    const ICellObjectData* GetNext() override;
    void AddState(StateDigest& digest) const override {
        if (offlimit) offlimit->AddState(digest);
    }

protected:
    /// It is one of those that the next draw is among, unless its limit is reached.
    void Consider(const EmitChanceData& chance);
    /// Null when there is nothing to draw.
    const ICellObjectData* Draw();

    Game& game;
    const std::unique_ptr<ICellObjectEmitIterator> offlimit;
    std::vector<const EmitChanceData*> candidates;

private:
    const EmitChancePreset& preset;
    const EmitLimitApplicator* const limits;
};

/// Gives its pieces in turn.
class EmitCyclicPreset final : public OrderedSerializer::DataClass<EmitCyclicPreset, IEmitPreset> {
public:
    static constexpr std::string_view Guid = "6043AB7E-7A96-4DBF-BF0E-9FF811AA5E7A";

    /// Shared by all spawners that use it. With `ShuffleList`, it is shuffled whenever one of them begins anew.
    std::shared_ptr<Objects> CellObjectDatas = std::make_shared<Objects>();
    bool ShuffleList = false;

    EmitCyclicPreset() = default;
    explicit EmitCyclicPreset(Objects objects, bool shuffleList = false)
        : CellObjectDatas(std::make_shared<Objects>(std::move(objects))), ShuffleList(shuffleList) {}

    EmitPresetType Type() const override { return EmitPresetType::Cyclic; }
    std::unique_ptr<ICellObjectEmitIterator>
    GetEmitIterator(Game& game, const EmitLimitApplicator* limits,
                    std::unique_ptr<ICellObjectEmitIterator> offlimit) const override;

    void Keep(const std::function<bool(const ICellObjectData&)>& test) override;
    std::uint8_t Version() const override { return 3; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    Objects AllObjects() const override { return *CellObjectDatas; }
};

} // namespace Puzzle::Match3
