#pragma once

#include "base/StackRandomizer.h"
#include "engine/app/Application.h"

#include <string>
#include <utility>
#include <vector>

namespace Modules::Sound {

/// Returns random sounds from a list, never the same one twice in a row unless it is the only one.
class RandomSoundList {
public:
    explicit RandomSoundList(std::vector<std::string> newSounds = {})
        : sounds(std::move(newSounds)), next(static_cast<int>(sounds.size()), 1) {}

    /// Returns an empty text if the list is empty.
    std::string Get() {
        if (sounds.empty()) return {};
        return sounds[static_cast<std::size_t>(next.GetRandomIndex(Engine::App().random))];
    }

private:
    std::vector<std::string> sounds;
    Base::StackRandomizer next;
};

} // namespace Modules::Sound
