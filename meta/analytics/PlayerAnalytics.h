#pragma once

#include "base/Signal.h"
#include "engine/content/Json.h"

#include <string>

namespace Dodi {

class AnalyticsManagerData;
class MainManager;

/// Sends analytics about the player: progress, possessions, and what they get and spend.
class PlayerAnalytics final {
public:
    explicit PlayerAnalytics(MainManager& game);

    /// Called at each start: counts launches and days.
    void CountLaunch() const;
    /// Called at each start: saves and logs the install referrer, until a valid one is known.
    void StoreReferrer() const;

    /// Sends the properties that belong to the player rather than to an event. Must be called again when they may have
    /// changed.
    void SendDefaultPlayerProperties() const;
    /// Sends an event about the current room.
    void SendRoomEvent(const std::string& name, const Engine::Json& extraValues = Engine::Json::Object()) const;

private:
    /// Saves when the player has begun, as soon as the time is known.
    void NoteFirstDay() const;
    /// Writes facts about the player to the log and to crash reports.
    void WriteMetadata() const;

    MainManager& game;
    const std::shared_ptr<const AnalyticsManagerData> data;
    Base::Connections events;
};

} // namespace Dodi
