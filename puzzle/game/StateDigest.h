#pragma once

#include "serializer/Serializer.h"

#include <concepts>
#include <cstdint>

namespace Puzzle {

/// Hash of the state of a game, for comparing two runs.
class StateDigest {
public:
    void Add(std::integral auto part) {
        value = (value ^ static_cast<std::uint64_t>(part)) * 0x9E3779B97F4A7C15u;
        value ^= value >> 32;
    }
    void Add(const OrderedSerializer::IDataStruct& record) { Add(OrderedSerializer::Hash(record)); }

    std::uint64_t Value() const { return value; }

private:
    std::uint64_t value = 0;
};

} // namespace Puzzle
