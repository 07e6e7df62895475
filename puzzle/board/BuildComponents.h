#pragma once

#include "serializer/Serializer.h"

#include <memory>
#include <vector>

namespace Puzzle {

class Game;

/// Creates one component per feature for the board, a cell or a border: from a copy of its first record in the level,
/// or from a default record.
template <class Features, class Record, class Add>
void BuildComponents(const Features& features, const std::vector<std::shared_ptr<Record>>& records, Game& game,
                     Add&& add) {
    for (const auto* feature : features) {
        decltype(feature->Build(nullptr, game)) component = nullptr;
        for (auto& record : records)
            if (record && record->TypeId() == feature->Id().Name) {
                component = feature->Build(OrderedSerializer::CopyClass(*record), game);
                break;
            }
        if (!component) component = feature->Build(feature->DefaultData(), game);
        if (component) add(component);
    }
}

} // namespace Puzzle
