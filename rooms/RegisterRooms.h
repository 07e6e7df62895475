#pragma once

namespace Engine {
class Content;
}

namespace Dodi {

/// Registers the components and configs of the rooms, so that templates and config files can use them.
void RegisterRooms(Engine::Content& content);

} // namespace Dodi
