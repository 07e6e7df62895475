#pragma once

#include "base/Signal.h"
#include "engine/content/Json.h"

#include <string>

namespace Dodi {

class AnalyticsManagerData;
class MainManager;

/// Tells analysts who it is that plays: how far he is, what he has, and what he gets and spends.
class PlayerAnalytics final {
public:
    explicit PlayerAnalytics(MainManager& game);

    /// At each start: since when he plays, and on how many days he did.
    void CountLaunch() const;

    /// What is known of a player at any time. It is told anew when it may have changed.
    void SendDefaultPlayerProperties() const;
    /// Of the current room.
    void SendRoomEvent(const std::string& name, const Engine::Json& more = Engine::Json::Object()) const;

private:
    /// What a log should say of its player when something went wrong.
    void WriteMetadata() const;

    MainManager& game;
    const std::shared_ptr<const AnalyticsManagerData> data;
    Base::Connections events;
};

} // namespace Dodi
