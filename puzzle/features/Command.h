#pragma once

#include "serializer/Serializer.h"

#include <string_view>

namespace Puzzle {

/// What a player, a view or a replay asks of a game. It is stored in replays.
class ICommand : public OrderedSerializer::IVersionedData {
public:
    /// The name of the command feature that carries it out.
    virtual std::string_view Name() const = 0;
};

/// The base of concrete commands. Self says which feature it is for: static constexpr std::string_view FeatureName.
template <class Self, class Contract = ICommand>
class Command : public OrderedSerializer::DataClass<Self, Contract> {
public:
    std::string_view Name() const override { return Self::FeatureName; }

    /// Most commands have no fields.
    void Serialize(OrderedSerializer::IOrderedSerializer&) override {}
};

} // namespace Puzzle
