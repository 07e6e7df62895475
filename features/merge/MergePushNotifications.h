#pragma once

namespace Dodi {

class EventInstance;
class MainManager;

/// Schedules push notifications about the merge event, for the time when the player is away.
void RegisterMergePushNotifications(MainManager& game, const EventInstance& event);

} // namespace Dodi
