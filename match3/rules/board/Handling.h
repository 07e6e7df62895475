#pragma once

#include "puzzle/features/Feature.h"

// Parameters that say how the player can handle an element. They are attached to the element's feature.
namespace Puzzle::Match3 {

/// Marks an element that can be swapped.
class SwappableFeatureParameter : public OrderedSerializer::DataClass<SwappableFeatureParameter, FeatureParameter> {
public:
    static constexpr std::string_view Guid = "077656E5-CB7D-4ABC-A08C-499EC99CC58B";
    std::int32_t SelectionTimeout = 0; // milliseconds until a selected piece is deselected; 0 = never

    SwappableFeatureParameter() = default;
    explicit SwappableFeatureParameter(std::int32_t selectionTimeout) : SelectionTimeout(selectionTimeout) {}

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        if (s.Version() == 1) s.AddAny(SelectionTimeout);
    }
};

template <class Self>
class HandlingMark : public OrderedSerializer::DataClass<Self, FeatureParameter> {
public:
    void Serialize(OrderedSerializer::IOrderedSerializer&) override {}
};

/// Marks an element that blocks its cell for swaps: pieces can be swapped neither into the cell nor out of it.
class SwapBlockerFeatureParameter : public HandlingMark<SwapBlockerFeatureParameter> {
public:
    static constexpr std::string_view Guid = "2546A14D-7EA0-4DFD-93AA-281DE7CEB63A";
};

/// Marks an element that reacts to taps.
class TapableFeatureParameter : public HandlingMark<TapableFeatureParameter> {
public:
    static constexpr std::string_view Guid = "444FE710-7398-40E0-8D24-2B304643250D";
};

/// Marks an element that also reacts when a finger is dragged over it, as if it had been tapped.
class TapableOnDragFeatureParameter : public HandlingMark<TapableOnDragFeatureParameter> {
public:
    static constexpr std::string_view Guid = "173185B0-4240-469C-869D-0B793B485ECA";
};

} // namespace Puzzle::Match3
