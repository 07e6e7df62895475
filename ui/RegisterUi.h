#pragma once

namespace Engine {
class Content;
}

namespace Dodi {

/// Registers the components and configs of ui/: widgets, and windows that all features share.
void RegisterUi(Engine::Content& content);

} // namespace Dodi
