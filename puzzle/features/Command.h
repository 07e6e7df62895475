#pragma once

#include "serializer/Serializer.h"

#include <string_view>

namespace Puzzle {

/// Request to a game by a player, a view or a replay. Commands are stored in replays.
class ICommand : public OrderedSerializer::IVersionedData {
public:
    /// Name of the feature that executes the command.
    virtual std::string_view Name() const = 0;
};

/// Base class of concrete commands. Self must name their feature: static constexpr std::string_view FeatureName.
template <class Self, class Contract = ICommand>
class Command : public OrderedSerializer::DataClass<Self, Contract> {
public:
    std::string_view Name() const override { return Self::FeatureName; }

    /// Does nothing. Commands with fields override it.
    void Serialize(OrderedSerializer::IOrderedSerializer&) override {}
};

} // namespace Puzzle
