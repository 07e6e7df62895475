#pragma once

namespace Engine {
class Content;
}

namespace Dodi {

/// Registers the components and configs of this folder, so that templates and JSON files can use them.
void RegisterWidgets(Engine::Content& content);

} // namespace Dodi
