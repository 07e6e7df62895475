#pragma once

#include "base/Signal.h"
#include "engine/content/Json.h"

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace Dodi {

/// What an event says of where the player is, besides the number of his level.
struct EventHead {
    bool uid = true, quest = true; // the level's own id, and the quest
    std::optional<int> level;      // if it is not the next one of the active branch
};

/// What the makers of the game want to know of how it is played. Whoever carries the events away listens here.
class Analytics {
public:
    explicit Analytics(
        std::function<int()> activeLevel = [] { return 0; },
        std::function<std::string(int)> levelUid = [](int) { return ""; })
        : ActiveLevel(std::move(activeLevel)), LevelUid(std::move(levelUid)) {}

    Base::Signal<const std::string& /*name*/, const Engine::Json& /*values*/> Sent;

    /// Events that go wherever another one goes.
    std::map<std::string, std::string> Templates;

    void SendEvent(const std::string& name, const Engine::Json& values) const { Sent.Raise(name, values); }
    /// One that says only which level it is.
    void SendLevelEvent(const std::string& name) const { SendEvent(name, Begin({.quest = false})); }
    /// One of rooms and quests, or of a craft. It may be a step of the tutorial there, which is told first.
    void SendMetaEvent(const std::string& name, const Engine::Json& values) const {
        MetaSending.Raise(name, values);
        SendEvent(name, values);
    }
    void SendMinigameEvent(const std::string& name, const Engine::Json& values) const {
        MinigameSending.Raise(name, values);
        SendEvent(name, values);
    }
    Base::Signal<const std::string& /*name*/, const Engine::Json& /*values*/> MetaSending, MinigameSending;

    /// Most events begin with it.
    Engine::Json Begin(const EventHead& head = {}) const;
    /// The same, and then what it says of itself.
    Engine::Json With(const std::vector<std::pair<const char*, Engine::Json>>& values,
                      const EventHead& head = {}) const;
    const std::function<int()> ActiveLevel;
    const std::function<std::string(int)> LevelUid;
};

} // namespace Dodi
