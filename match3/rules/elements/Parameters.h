#pragma once

#include "base/Find.h"
#include "puzzle/features/Feature.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <memory>
#include <utility>
#include <vector>

// Parameters with which elements describe themselves to the rules that deal with all elements. They are attached to
// the element's feature.
namespace Puzzle::Match3 {

template <class Self>
using Parameter = OrderedSerializer::DataClass<Self, FeatureParameter>;

/// Marks an element that stays when its cell is cleaned (see CleanCellCommand).
class DoNotCleanParameter : public Parameter<DoNotCleanParameter> {
public:
    static constexpr std::string_view Guid = "30E289BB-1F3B-44EF-8968-BC212E86B576";
    void Serialize(OrderedSerializer::IOrderedSerializer&) override {}
};

/// Marks an element that must never be hidden. Nothing reads this mark yet.
class DoNotHideParameter : public Parameter<DoNotHideParameter> {
public:
    static constexpr std::string_view Guid = "9E46CD19-F1CE-4452-9CF6-BFA7CE2DAE36";
    void Serialize(OrderedSerializer::IOrderedSerializer&) override {}
};

/// Says how an element behaves when a colour lightning fuses with a special piece, and turns other pieces into copies
/// of that piece. `TargetForReplacement`: the element can be turned. `SourceOfReplacement`: it is such a special piece.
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

/// Group of the element, and the groups with which it can share a cell. Only the list of the arriving object counts,
/// not those of the objects that are in the cell already.
class GroupFeatureParameter final : public OrderedSerializer::DataClass<GroupFeatureParameter, IGroupParameter> {
public:
    static constexpr std::string_view Guid = "55744F58-397B-48B1-A802-3C213C7CC4D1";
    GroupType Type = GroupType::None;
    std::vector<GroupType> AvailableAttachSibling;

    GroupFeatureParameter() = default;
    GroupFeatureParameter(GroupType type, std::vector<GroupType> availableAttachSibling)
        : Type(type), AvailableAttachSibling(std::move(availableAttachSibling)) {}

    bool CanAttachSibling(const IGroupParameter& target) const override {
        const GroupType siblingType = dynamic_cast<const GroupFeatureParameter&>(target).Type;
        return Base::Contains(AvailableAttachSibling, siblingType);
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

/// Layers of the board to which the element belongs.
class LayerFeatureParameter : public Parameter<LayerFeatureParameter> {
public:
    static constexpr std::string_view Guid = "028BD5DC-94F6-468E-A906-4B093BCC2E7E";
    Match3::LayerType LayerType = Match3::LayerType::None;

    LayerFeatureParameter() = default;
    explicit LayerFeatureParameter(Match3::LayerType layerType) : LayerType(layerType) {}

    /// Whether the element belongs to all of these layers.
    bool HasLayer(Match3::LayerType layers) const { return (LayerType | layers) == LayerType; }

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(LayerType); }
};

enum class PrebuildType : std::int32_t { Normal = 0, Newer = 1, Always = 2 };

/// How many views of the element are created in advance; those of the highest priority come first. Only
/// PrebuildType::Always creates any.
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
    Gravity = 1, // hitting a cell below the element in its column helps, too
};

enum class CellReservationType : std::int32_t {
    Single = 0,      // one seeker at a time
    HealthBased = 1, // as many seekers as the object has health
    BigObject = 2,   // as HealthBased, counted over all cells of the object
};

/// Value of a target for seekers, higher is better: `PriorityInTargets` while the object counts for a goal,
/// `PriorityOutTargets` while it doesn't, `PrioritySpecial` after the level is won.
struct SeekerPriorities {
    std::int32_t PriorityInTargets = 0, PriorityOutTargets = 0, PrioritySpecial = 0;
    Match3::PositionSelectorType PositionSelectorType = Match3::PositionSelectorType::Owner;
    Match3::CellReservationType CellReservationType = Match3::CellReservationType::Single;
    bool LowerPriorityByBonus = false; // a special piece in the same cell lowers the value by 1
};

/// Settings for an element as a whole. Of these, seekers only use `PositionSelectorType` and `CellReservationType`:
/// what the element is worth is defined by its RichSeekerTargetFeatureParameter.
class SeekerTargetFeatureParameter : public Parameter<SeekerTargetFeatureParameter>, public SeekerPriorities {
public:
    static constexpr std::string_view Guid = "7B227198-5544-414E-BE03-E424FBB764E6";

    SeekerTargetFeatureParameter() = default;

    /// Takes PriorityInTargets and PriorityOutTargets as ranks from 1 (best) to 100 (worst) and converts them. Other
    /// numbers are used as they are.
    explicit SeekerTargetFeatureParameter(SeekerPriorities ranking) : SeekerPriorities(ranking) {
        for (std::int32_t* rank : {&PriorityInTargets, &PriorityOutTargets})
            if (*rank >= 1 && *rank <= 100) *rank = 100 - *rank;
    }

    /// Returns the lowest priorities, for elements that seekers must not choose.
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

/// Priorities of one layer of an element (see RichSeekerTargetFeatureParameter).
struct RichSeekerLayerData : SeekerPriorities {
    void Serialize(OrderedSerializer::IOrderedSerializer& s) {
        s.AddAny(PriorityOutTargets, PriorityInTargets, PrioritySpecial, PositionSelectorType, CellReservationType,
                 LowerPriorityByBonus);
    }
};

/// Priorities of an element whose value for seekers changes with each hit. IRichSeekerTargetCellObjectComponent says
/// which layer is the present one.
class RichSeekerTargetFeatureParameter : public Parameter<RichSeekerTargetFeatureParameter> {
public:
    static constexpr std::string_view Guid = "53AB7A01-BD24-4AD7-97BB-51989D0C0B68";
    std::vector<RichSeekerLayerData> Data;

    RichSeekerTargetFeatureParameter() = default;
    explicit RichSeekerTargetFeatureParameter(std::vector<RichSeekerLayerData> data) : Data(std::move(data)) {}

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        if (s.Version() >= 1) s.AddAny(Data); // some old files contain the list; today the rules define it in code
    }
};

} // namespace Puzzle::Match3
