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

/// What the first values of an event say about the player's progress, besides the number of the level.
struct EventHead {
    bool uid = true, quest = true; // include the id of the level, and the quest
    std::optional<int> level;      // number of the level; by default the player's next one
};

/// Reports how the game is played. Subscribers of `Sent` pass the events on to the services.
class Analytics {
public:
    explicit Analytics(
        std::function<int()> activeLevel = [] { return 0; },
        std::function<std::string(int)> levelUid = [](int) { return ""; })
        : ActiveLevel(std::move(activeLevel)), LevelUid(std::move(levelUid)) {}

    Base::Signal<const std::string& /*name*/, const Engine::Json& /*values*/> Sent;

    /// Event -> another event, to whose services it is sent.
    std::map<std::string, std::string> Templates;

    void SendEvent(const std::string& name, const Engine::Json& values) const { Sent.Raise(name, values); }
    /// Sends an event that has only the number and the id of the level.
    void SendLevelEvent(const std::string& name) const { SendEvent(name, CommonValues({.quest = false})); }
    /// Sends an event of rooms and quests (this function) or of crafts (the next one). The signals MetaSending and
    /// MinigameSending are raised first, for events that are also a step of the tutorial.
    void SendMetaEvent(const std::string& name, const Engine::Json& values) const {
        MetaSending.Raise(name, values);
        SendEvent(name, values);
    }
    void SendMinigameEvent(const std::string& name, const Engine::Json& values) const {
        MinigameSending.Raise(name, values);
        SendEvent(name, values);
    }
    Base::Signal<const std::string& /*name*/, const Engine::Json& /*values*/> MetaSending, MinigameSending;

    /// Returns the values with which many events begin: the player's level and quest.
    Engine::Json CommonValues(const EventHead& head = {}) const;
    /// Returns the values of CommonValues(), followed by `values`.
    Engine::Json WithCommonValues(const std::vector<std::pair<const char*, Engine::Json>>& values,
                                  const EventHead& head = {}) const;
    const std::function<int()> ActiveLevel;
    const std::function<std::string(int)> LevelUid;
};

} // namespace Dodi
