/*
 * Turns presets into streams of pieces for spawners. A chance preset makes an iterator that
 * gathers the pieces within their limits at each request and draws one by weight; a cyclic preset
 * makes one that walks through a shared list. Both pass the request on to `offlimit` when nothing
 * of their own is allowed. Reading a preset drops its null entries, and the other methods rely on
 * this because they dereference the records without a check.
 */
#include "match3/rules/spawning/EmitPreset.h"

#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/spawning/AutoBalance.h"
#include "match3/rules/spawning/EmitLimit.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>
#include <functional>

namespace Puzzle::Match3 {

namespace {

using Objects = IEmitPreset::Objects;

const auto isMissing = [](const std::shared_ptr<ICellObjectData>& object) { return !object; };

bool Contains(const Objects& objects, const ICellObjectData& data) {
    return std::ranges::any_of(objects, [&](auto& object) { return object->Equals(&data); });
}

// Draws like its base class, but shifts the odds with the balance of the board: above zero, one
// piece gets an extra chance; below zero, the previous piece is left out where enough others
// remain. Without a balance component, the balance counts as 0 and the plain chances apply.
class BalancedEmitChanceIterator final : public EmitChanceIterator {
public:
    BalancedEmitChanceIterator(const EmitChancePreset& preset, Game& game, const EmitLimitApplicator* limits,
                               std::unique_ptr<ICellObjectEmitIterator> offlimit)
        : EmitChanceIterator(preset, game, limits, std::move(offlimit)),
          balance(game.Board().GetComponent<IAutoBalanceBoardComponent>()), chances(preset.Chances) {
        if (!balance) return;
        const auto& element = balance->BalanceElement();
        const auto normalChance =
            std::ranges::find_if(chances, [&](auto& chance) { return chance->ObjectPattern->Equals(element.get()); });
        const Fixed weight = normalChance == chances.end() ? 0 : (*normalChance)->Weight;
        // With weight 40 and a step of 0.5, the piece gets a second entry of weight 20, so it
        // counts 60 instead of 40 in the draw. An element outside the preset has weight 0, and its
        // entry is never drawn.
        extraChance = EmitChanceData((weight * balance->PositiveBalanceStep()).ToInt(), element);
    }

    const ICellObjectData* GetNext() override {
        const int current = balance ? balance->CurrentBalance() : 0;
        candidates.clear();
        for (auto& chance : chances) AddCandidate(*chance);
        if (current > 0) AddCandidate(extraChance);
        if (current < 0 && last) AvoidRepetition();

        const ICellObjectData* drawn = Draw();
        // `last` stays as it was when `offlimit` supplies the piece, so it only points to records
        // that this iterator holds.
        if (!drawn && offlimit) return offlimit->GetNext();
        last = drawn;
        return drawn;
    }

    void AddState(StateDigest& digest) const override {
        const auto lastChance =
            std::ranges::find(chances, last, [](auto& chance) { return chance->ObjectPattern.get(); });
        digest.Add(lastChance - chances.begin());
        EmitChanceIterator::AddState(digest);
    }

private:
    void AvoidRepetition() {
        // The draw must stay open: three candidates are needed before, and two after. With weights
        // 50, 30 and 20 and the first piece as `last`, the others are drawn with 60% and 40%. The
        // later check is needed too, as several candidates can equal `last`.
        if (candidates.size() < 3) return;
        otherCandidates.clear();
        std::ranges::copy_if(candidates, std::back_inserter(otherCandidates),
                             [&](auto* chance) { return !chance->ObjectPattern->Equals(last); });
        if (otherCandidates.size() >= 2) candidates.swap(otherCandidates);
    }

    const IAutoBalanceBoardComponent* const balance;
    // The copied list shares ownership of the records, so `last` can't dangle, and the draws don't
    // need the preset after construction.
    const EmitChancePreset::EmitChances chances;
    EmitChanceData extraChance;                         // additional chance of the piece that helps the player
    const ICellObjectData* last = nullptr;              // previous piece
    std::vector<const EmitChanceData*> otherCandidates; // candidates except `last`
};

class EmitCyclicIterator final : public ICellObjectEmitIterator {
public:
    EmitCyclicIterator(const EmitCyclicPreset& preset, Game& game, const EmitLimitApplicator* limits,
                       std::unique_ptr<ICellObjectEmitIterator> offlimit)
        : game(game), limits(limits), offlimit(std::move(offlimit)), objects(preset.CellObjectDatas),
          isShuffled(preset.ShuffleList) {}

    const ICellObjectData* GetNext() override {
        // One attempt per entry at most, so the loop ends even if all pieces are at their limits.
        // With an empty list it doesn't run at all, which also keeps the modulo from dividing by
        // zero.
        for (std::size_t attempt = 0; attempt < objects->size(); ++attempt) {
            if (currentIndex == 0 && isShuffled) game.RandomShuffle(*objects);
            const ICellObjectData* next = (*objects)[currentIndex].get();
            currentIndex = (currentIndex + 1) % objects->size();
            if (!limits || limits->CheckEmitLimit(*next)) return next;
        }
        return offlimit ? offlimit->GetNext() : nullptr;
    }

    void AddState(StateDigest& digest) const override {
        digest.Add(currentIndex);
        if (offlimit) offlimit->AddState(digest);
    }

private:
    Game& game;
    const EmitLimitApplicator* const limits;
    const std::unique_ptr<ICellObjectEmitIterator> offlimit;
    const std::shared_ptr<Objects> objects;
    const bool isShuffled;
    std::size_t currentIndex = 0;
};

} // namespace

const ICellObjectData* EmitChanceIterator::GetNext() {
    candidates.clear();
    // The candidates are gathered anew for each draw because limits change as objects come and go.
    // If the first of the weights 50, 30 and 20 is at its limit, the others share the draw as 30 /
    // 50 and 20 / 50.
    for (auto& chance : preset.Chances) AddCandidate(*chance);
    if (const ICellObjectData* drawn = Draw()) return drawn;
    return offlimit ? offlimit->GetNext() : nullptr;
}

void EmitChanceIterator::AddCandidate(const EmitChanceData& chance) {
    if (!limits || limits->CheckEmitLimit(*chance.ObjectPattern)) candidates.push_back(&chance);
}

const ICellObjectData* EmitChanceIterator::Draw() {
    // Taken even without candidates, so each call uses exactly one random number.
    const std::int32_t random = game.GetRandom();
    const EmitChanceData* drawn = RandomWithWeight(candidates, random);
    return drawn ? drawn->ObjectPattern.get() : nullptr;
}

Color ColorOf(const ICellObjectData& data) {
    const auto color = data.TryGetComponent<ColorCellObjectComponentData>();
    return color ? color->Color : Color();
}

Objects IEmitPreset::GetLikelyObjects(int count) const {
    Objects likely = LikelyObjects;
    if (likely.empty()) {
        likely = MostLikelyFirst();
        std::erase_if(likely, [](auto& object) { return ColorOf(*object).IsColorless(); });
    }
    // The cut keeps the front of the list. If the designer has chosen nothing, this is the most
    // likely part of a chance preset, but simply the start of a cyclic one.
    if (likely.size() > static_cast<std::size_t>(count)) likely.resize(static_cast<std::size_t>(count));
    return likely;
}

bool IEmitPreset::CanSpawnObjectType(const CellObjectGroupData& pattern) const {
    return std::ranges::any_of(AllObjects(), [&](auto& object) { return pattern.Contains(*object); });
}

void IEmitPreset::Validate(const std::string&, ProblemList& reporter) const {
    const Objects objects = AllObjects();
    for (auto& shown : LikelyObjects)
        if (!Contains(objects, *shown)) reporter.Error("can't use not spawned object as spawner object preview");
    if (LikelyObjects.size() > 2) reporter.Error("can't setup more than 2 spawner objects preview");
}

std::unique_ptr<ICellObjectEmitIterator>
EmitChancePreset::GetEmitIterator(Game& game, const EmitLimitApplicator* limits,
                                  std::unique_ptr<ICellObjectEmitIterator> offlimit) const {
    return std::make_unique<BalancedEmitChanceIterator>(*this, game, limits, std::move(offlimit));
}

EmitChancePreset::EmitChances EmitChancePreset::IncrementFirstItemChances(const Objects& filter, Fixed factor) const {
    const EmitChanceData* favourite = nullptr;
    for (auto& object : filter) {
        const auto found =
            std::ranges::find_if(Chances, [&](auto& chance) { return chance->ObjectPattern->Equals(object.get()); });
        // The strict comparison lets the first of several equal weights win, so the order of
        // `filter` decides ties.
        if (found != Chances.end() && (!favourite || (*found)->Weight > favourite->Weight)) favourite = found->get();
    }
    EmitChances chances = Chances;
    if (!favourite) return chances;
    for (auto& chance : chances) {
        const ICellObjectData& object = *chance->ObjectPattern;
        // A new record replaces the old one, since the copied list still points to the records of
        // the preset. With weights 40, 40 and 20, all in `filter`, and a factor of 0.5, the result
        // is 40, 20 and 10: the share of the favourite rises from 40% to about 57%.
        if (Contains(filter, object) && !object.Equals(favourite->ObjectPattern.get()))
            chance = std::make_shared<EmitChanceData>((Fixed(chance->Weight) * factor).ToInt(), chance->ObjectPattern);
    }
    return chances;
}

void EmitChancePreset::Validate(const std::string& presetName, ProblemList& reporter) const {
    Objects seen;
    for (auto& chance : Chances) {
        if (Contains(seen, *chance->ObjectPattern)) {
            reporter.Error("Global Configurator error. " + presetName + " must contain non-repeating elements.");
            break;
        }
        seen.push_back(chance->ObjectPattern);
    }
    if (std::ranges::any_of(Chances, [](auto& chance) { return chance->Weight < 1; }))
        reporter.Error("Global Configurator error. " + presetName + " must contain chances greater than zero.");
    IEmitPreset::Validate(presetName, reporter);
}

void EmitChancePreset::KeepOnly(const std::function<bool(const ICellObjectData&)>& isKept) {
    std::erase_if(Chances, [&](auto& chance) { return !isKept(*chance->ObjectPattern); });
}

void EmitChancePreset::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(Id, Chances);
    // Older data lacks these fields, so each is guarded by the version that added it. A new field
    // needs the next number here and in Version().
    if (s.Version() >= 1) s.AddAny(LikelyObjects);
    if (s.Version() >= 2) s.AddAny(Visible);
    if (s.IsWriter()) return;
    std::erase_if(Chances, [](auto& chance) { return !chance || !chance->ObjectPattern; });
    std::erase_if(LikelyObjects, isMissing);
}

Objects EmitChancePreset::AllObjects() const {
    Objects objects;
    for (auto& chance : Chances) objects.push_back(chance->ObjectPattern);
    return objects;
}

Objects EmitChancePreset::MostLikelyFirst() const {
    EmitChancePreset ordered(Chances);
    // Only the copied list is sorted, so the preset keeps its order. Pieces of equal weight stay
    // in that order too.
    std::ranges::stable_sort(ordered.Chances, std::greater(), &EmitChanceData::Weight);
    return ordered.AllObjects();
}

std::unique_ptr<ICellObjectEmitIterator>
EmitCyclicPreset::GetEmitIterator(Game& game, const EmitLimitApplicator* limits,
                                  std::unique_ptr<ICellObjectEmitIterator> offlimit) const {
    return std::make_unique<EmitCyclicIterator>(*this, game, limits, std::move(offlimit));
}

void EmitCyclicPreset::KeepOnly(const std::function<bool(const ICellObjectData&)>& isKept) {
    // Existing iterators share this list and keep their index. Call this before any of them has
    // advanced, or a shorter list could leave an index past its end.
    std::erase_if(*CellObjectDatas, [&](auto& object) { return !isKept(*object); });
}

void EmitCyclicPreset::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(Id, *CellObjectDatas);
    if (s.Version() >= 1) s.AddAny(LikelyObjects);
    if (s.Version() >= 2) s.AddAny(Visible);
    if (s.Version() >= 3) s.AddAny(ShuffleList);
    if (s.IsWriter()) return;
    std::erase_if(*CellObjectDatas, isMissing);
    std::erase_if(LikelyObjects, isMissing);
}

} // namespace Puzzle::Match3
