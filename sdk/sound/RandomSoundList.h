#pragma once

#include "base/Random.h"
#include "engine/app/Application.h"

#include <string>
#include <utility>
#include <vector>

namespace Modules::Sound {

/// One of several sounds, but never the same twice in a row.
class RandomSoundList {
public:
    explicit RandomSoundList(std::vector<std::string> sounds = {}) : sounds(std::move(sounds)) {}

    /// Empty when there is none.
    std::string Get() {
        const int count = static_cast<int>(sounds.size());
        if (count == 0) return {};
        const bool isFirst = lastIndex < 0 || count == 1;
        const int chosen = Engine::App().random.Whole(0, isFirst ? count : count - 1);
        lastIndex = chosen + int(!isFirst && chosen >= lastIndex);
        return sounds[static_cast<std::size_t>(lastIndex)];
    }

private:
    std::vector<std::string> sounds;
    int lastIndex = -1;
};

} // namespace Modules::Sound
