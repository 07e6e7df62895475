#pragma once

namespace Engine {
class Content;
}

namespace Dodi {

/// Tells the content of the components and configs of the rooms.
void RegisterRooms(Engine::Content& content);

} // namespace Dodi
