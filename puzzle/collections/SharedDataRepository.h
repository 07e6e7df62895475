#pragma once

#include "base/TypeKey.h"

#include <memory>
#include <stdexcept>
#include <utility>
#include <vector>

namespace Puzzle {

/// Data that the features of one game share with each other: one object per type. It lives as long as the game and is
/// never stored.
class SharedDataRepository {
public:
    template <class T>
    T& Add(std::unique_ptr<T> data) {
        if (TryGet<T>()) throw std::invalid_argument("There is shared data of this type already");
        T& result = *data;
        objects.emplace_back(Base::TypeKey::Of<T>(), std::move(data));
        return result;
    }

    /// Returns the object of exactly this type, or null.
    template <class T>
    T* TryGet() const {
        for (auto& [type, data] : objects)
            if (type == Base::TypeKey::Of<T>()) return static_cast<T*>(data.get());
        return nullptr;
    }

    /// Returns the object of this type. The first call creates it.
    template <class T>
    T& Get() {
        T* found = TryGet<T>();
        return found ? *found : Add(std::make_unique<T>());
    }

private:
    std::vector<std::pair<Base::TypeKey, std::shared_ptr<void>>> objects;
};

} // namespace Puzzle
