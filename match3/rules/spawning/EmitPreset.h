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

/// Returns the colour of the piece that a record describes, or colourless.
Color ColorOf(const ICellObjectData& data);

/// Chooses an item by a random number. The chance of an item is its share of the sum of all `Weight`s. `Item` must be a
/// pointer type. Returns null if `random` is negative or no item has a weight.
template <class Item>
Item RandomWithWeight(const std::vector<Item>& items, std::int32_t random) {
    std::int64_t total = 0;
    for (auto& item : items) total += item->Weight;
    if (random < 0 || total <= 0) return nullptr;
    std::int64_t remaining = random % total;
    for (auto& item : items) {
        remaining -= item->Weight;
        if (remaining < 0) return item;
    }
    return nullptr;
}

/// Gives a spawner the pieces of a preset, one after the other.
class ICellObjectEmitIterator {
public:
    virtual ~ICellObjectEmitIterator() = default;

    /// Returns the record of the next piece, or null if there is none now.
    virtual const ICellObjectData* GetNext() = 0;

    virtual void AddState(StateDigest& digest) const = 0;
};

enum class EmitPresetType : std::int32_t { Chance = 0, Cyclic = 1 };

/// Preset that defines which pieces spawners make.
class IEmitPreset : public OrderedSerializer::IVersionedData {
public:
    using Objects = std::vector<std::shared_ptr<ICellObjectData>>;

    std::string Id;

    /// Pieces that the designer has chosen for the preview at visible spawners.
    Objects LikelyObjects;

    /// True if players see the spawners that use this preset.
    bool Visible = false;

    virtual EmitPresetType Type() const = 0;
    virtual Objects AllObjects() const = 0;

    /// Returns the iterator for one spawner. It leaves out pieces whose limit has been reached. If none are left, it
    /// takes pieces from `offlimit`. `limits` and `offlimit` may be null.
    virtual std::unique_ptr<ICellObjectEmitIterator>
    GetEmitIterator(Game& game, const EmitLimitApplicator* limits,
                    std::unique_ptr<ICellObjectEmitIterator> offlimit) const = 0;

    /// Returns the pieces for the preview: `LikelyObjects`, or else the coloured pieces of the preset.
    Objects GetLikelyObjects(int count = std::numeric_limits<int>::max()) const;

    bool CanSpawnObjectType(const CellObjectGroupData& pattern) const;
    virtual void Validate(const std::string& presetName, ProblemList& reporter) const;

    virtual void KeepOnly(const std::function<bool(const ICellObjectData&)>& isKept) = 0;

protected:
    virtual Objects MostLikelyFirst() const { return AllObjects(); }
};

/// Piece with its chance, which is its share of the sum of all weights.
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

/// Preset that chooses each piece at random.
class EmitChancePreset final : public OrderedSerializer::DataClass<EmitChancePreset, IEmitPreset> {
public:
    static constexpr std::string_view Guid = "ED0783A6-6E59-4DC0-BF70-65CD46D94990";
    using EmitChances = std::vector<std::shared_ptr<EmitChanceData>>;
    EmitChances Chances;

    EmitChancePreset() = default;
    explicit EmitChancePreset(EmitChances chances) : Chances(std::move(chances)) {}

    EmitPresetType Type() const override { return EmitPresetType::Chance; }

    /// The iterator also follows the IAutoBalanceBoardComponent, if the board has one.
    std::unique_ptr<ICellObjectEmitIterator>
    GetEmitIterator(Game& game, const EmitLimitApplicator* limits,
                    std::unique_ptr<ICellObjectEmitIterator> offlimit) const override;

    /// Returns the chances with one change: of the pieces in `filter`, only the most likely one keeps its chance. The
    /// chances of the others are multiplied by `factor`.
    EmitChances IncrementFirstItemChances(const Objects& filter, Fixed factor) const;

    void Validate(const std::string& presetName, ProblemList& reporter) const override;
    void KeepOnly(const std::function<bool(const ICellObjectData&)>& isKept) override;
    std::uint8_t Version() const override { return 2; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    Objects AllObjects() const override;
    Objects MostLikelyFirst() const override;
};

/// Iterator that only follows the chances of a preset, and not the balance of the board. The preset must outlive it.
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
    /// Adds a piece to the candidates of the next draw, unless its limit has been reached.
    void AddCandidate(const EmitChanceData& chance);
    /// Returns one of the candidates, or null if there are none.
    const ICellObjectData* Draw();

    Game& game;
    const std::unique_ptr<ICellObjectEmitIterator> offlimit;
    std::vector<const EmitChanceData*> candidates;

private:
    const EmitChancePreset& preset;
    const EmitLimitApplicator* const limits;
};

/// Preset that gives out its pieces in the order of a list, again and again.
class EmitCyclicPreset final : public OrderedSerializer::DataClass<EmitCyclicPreset, IEmitPreset> {
public:
    static constexpr std::string_view Guid = "6043AB7E-7A96-4DBF-BF0E-9FF811AA5E7A";

    /// The list, which all spawners with this preset share. With `ShuffleList`, it is shuffled whenever one of them
    /// starts again at its beginning.
    std::shared_ptr<Objects> CellObjectDatas = std::make_shared<Objects>();
    bool ShuffleList = false;

    EmitCyclicPreset() = default;
    explicit EmitCyclicPreset(Objects objects, bool shuffleList = false)
        : CellObjectDatas(std::make_shared<Objects>(std::move(objects))), ShuffleList(shuffleList) {}

    EmitPresetType Type() const override { return EmitPresetType::Cyclic; }
    std::unique_ptr<ICellObjectEmitIterator>
    GetEmitIterator(Game& game, const EmitLimitApplicator* limits,
                    std::unique_ptr<ICellObjectEmitIterator> offlimit) const override;

    void KeepOnly(const std::function<bool(const ICellObjectData&)>& isKept) override;
    std::uint8_t Version() const override { return 3; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    Objects AllObjects() const override { return *CellObjectDatas; }
};

} // namespace Puzzle::Match3
