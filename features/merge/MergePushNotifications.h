#pragma once

namespace Dodi {

class EventInstance;
class MainManager;

/// While the player is away he is reminded of what waits for him at the merge board.
void RegisterMergePushNotifications(MainManager& game, const EventInstance& event);

} // namespace Dodi
