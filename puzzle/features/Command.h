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

} // namespace Puzzle
