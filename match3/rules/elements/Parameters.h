#pragma once

#include "base/Find.h"
#include "puzzle/features/Feature.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <memory>
#include <utility>
#include <vector>

/// What the kinds of elements declare of themselves, for the rules that deal with all of them. Features carry these.
namespace Puzzle::Match3 {

template <class Self>
using Parameter = OrderedSerializer::DataClass<Self, FeatureParameter>;

/// It stays when its cell is cleaned.
class DoNotCleanParameter : public Parameter<DoNotCleanParameter> {
public:
    static constexpr std::string_view Guid = "30E289BB-1F3B-44EF-8968-BC212E86B576";
    void Serialize(OrderedSerializer::IOrderedSerializer&) override {}
};

/// It is never hidden.
class DoNotHideParameter : public Parameter<DoNotHideParameter> {
public:
    static constexpr std::string_view Guid = "9E46CD19-F1CE-4452-9CF6-BFA7CE2DAE36";
    void Serialize(OrderedSerializer::IOrderedSerializer&) override {}
};

/// Whether colour lightnings that have fused with a bonus piece turn it into such pieces, and whether it is one.
class BoosterReplacementFeatureParameter : public Parameter<BoosterReplacementFeatureParameter> {
public:
    static constexpr std::string_view Guid = "367B087C-44D8-4BB6-9F09-91A3703DC3B5";
    bool TargetForReplacement = false, SourceOfReplacement = false;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        s.AddAny(SourceOfReplacement, TargetForReplacement);
    }
};

enum class GroupType : std::int32_t {
    None = 0,
    A = 1,
    B = 2,
    C = 3,
    D = 4,
    E = 5,
    F = 6,
    G = 7,
    I = 8, // there is no H
    J = 9,
    K = 10,
    L = 11,
    M = 12,
    N = 13,
    O = 14,
    P = 15,
    Q = 16,
    R = 17,
    S = 18,
    T = 19,
};

/// The group of the element, and the groups that may be in a cell before it comes there.
class GroupFeatureParameter final : public OrderedSerializer::DataClass<GroupFeatureParameter, IGroupParameter> {
public:
    static constexpr std::string_view Guid = "55744F58-397B-48B1-A802-3C213C7CC4D1";
    GroupType Type = GroupType::None;
    std::vector<GroupType> AvailableAttachSibling;

    GroupFeatureParameter() = default;
    GroupFeatureParameter(GroupType type, std::vector<GroupType> availableAttachSibling)
        : Type(type), AvailableAttachSibling(std::move(availableAttachSibling)) {}

    bool CanAttachSibling(const IGroupParameter& target) const override {
        const GroupType present = dynamic_cast<const GroupFeatureParameter&>(target).Type;
        return Base::Contains(AvailableAttachSibling, present);
    }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Type, AvailableAttachSibling); }
};

enum class LayerType : std::int64_t {
    None = 0,
    Lower = 1,
    Middle = 2,
    Upper = 4,
    Box = 8,
    Protection = 16,
    OffBoardGenerator = 32,
    Special = 64,
    Booster = 128,
};

constexpr LayerType operator|(LayerType a, LayerType b) {
    return static_cast<LayerType>(static_cast<std::int64_t>(a) | static_cast<std::int64_t>(b));
}

/// The layers of the board that the element is part of.
class LayerFeatureParameter : public Parameter<LayerFeatureParameter> {
public:
    static constexpr std::string_view Guid = "028BD5DC-94F6-468E-A906-4B093BCC2E7E";
    Match3::LayerType LayerType = Match3::LayerType::None;

    LayerFeatureParameter() = default;
    explicit LayerFeatureParameter(Match3::LayerType layerType) : LayerType(layerType) {}

    /// All of these.
    bool HasLayer(Match3::LayerType layers) const { return (LayerType | layers) == LayerType; }

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(LayerType); }
};

enum class PrebuildType : std::int32_t { Normal = 0, Newer = 1, Always = 2 };

/// How many views of the element are built before they are needed. Only `Always` builds any.
struct PoolingFeatureData {
    Match3::PrebuildType PrebuildType = Match3::PrebuildType::Normal;
    std::int32_t PrebuildCount = 2, PrebuildPriority = 1;
};

class PoolingFeatureParameter : public Parameter<PoolingFeatureParameter>, public PoolingFeatureData {
public:
    static constexpr std::string_view Guid = "C2A7A23E-2000-44AA-A666-27B4DBD5BC3E";

    PoolingFeatureParameter() = default;
    explicit PoolingFeatureParameter(PoolingFeatureData data) : PoolingFeatureData(data) {}

    std::uint8_t Version() const override { return 2; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        s.AddAny(PrebuildType);
        if (s.Version() >= 1) s.AddAny(PrebuildCount);
        if (s.Version() >= 2) s.AddAny(PrebuildPriority);
    }
};

enum class PositionSelectorType : std::int32_t {
    Owner = 0,
    Gravity = 1, // to hit anything below it in its column helps as well
};

enum class CellReservationType : std::int32_t {
    Single = 0,      // one seeker at a time
    HealthBased = 1, // as many as it has health
    BigObject = 2,   // the same, over all its cells
};

/// How good a target something is for seekers: while it counts for a goal, while it does not, and at the level's end.
struct SeekerPriorities {
    std::int32_t PriorityInTargets = 0, PriorityOutTargets = 0, PrioritySpecial = 0;
    Match3::PositionSelectorType PositionSelectorType = Match3::PositionSelectorType::Owner;
    Match3::CellReservationType CellReservationType = Match3::CellReservationType::Single;
    bool LowerPriorityByBonus = false; // a bonus piece in the same cell makes it a little worse
};

/// Those of an element as a whole.
class SeekerTargetFeatureParameter : public Parameter<SeekerTargetFeatureParameter>, public SeekerPriorities {
public:
    static constexpr std::string_view Guid = "7B227198-5544-414E-BE03-E424FBB764E6";

    SeekerTargetFeatureParameter() = default;

    /// The first two are places in a ranking from 1, the best, to 100. Other numbers are kept as they are.
    explicit SeekerTargetFeatureParameter(SeekerPriorities ranking) : SeekerPriorities(ranking) {
        for (std::int32_t* place : {&PriorityInTargets, &PriorityOutTargets})
            if (*place >= 1 && *place <= 100) *place = 100 - *place;
    }

    /// For what nobody should aim at.
    static std::shared_ptr<SeekerTargetFeatureParameter> Minimum() {
        constexpr std::int32_t lowest = std::numeric_limits<std::int32_t>::min();
        return std::make_shared<SeekerTargetFeatureParameter>(SeekerPriorities{lowest, lowest, lowest});
    }

    std::uint8_t Version() const override { return 4; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        s.AddAny(PriorityInTargets, PriorityOutTargets);
        if (s.Version() >= 1) s.AddAny(PrioritySpecial);
        if (s.Version() >= 2) s.AddAny(PositionSelectorType);
        if (s.Version() >= 3) s.AddAny(CellReservationType);
        if (s.Version() >= 4) s.AddAny(LowerPriorityByBonus);
    }
};

/// Those of one layer of an element.
struct RichSeekerLayerData : SeekerPriorities {
    void Serialize(OrderedSerializer::IOrderedSerializer& s) {
        s.AddAny(PriorityOutTargets, PriorityInTargets, PrioritySpecial, PositionSelectorType, CellReservationType,
                 LowerPriorityByBonus);
    }
};

/// Those of an element that changes as it is hit, layer by layer.
class RichSeekerTargetFeatureParameter : public Parameter<RichSeekerTargetFeatureParameter> {
public:
    static constexpr std::string_view Guid = "53AB7A01-BD24-4AD7-97BB-51989D0C0B68";
    std::vector<RichSeekerLayerData> Data;

    RichSeekerTargetFeatureParameter() = default;
    explicit RichSeekerTargetFeatureParameter(std::vector<RichSeekerLayerData> data) : Data(std::move(data)) {}

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        if (s.Version() >= 1) s.AddAny(Data); // older files have them; today's rules bring their own
    }
};

} // namespace Puzzle::Match3
