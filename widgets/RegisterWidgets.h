#pragma once

namespace Engine {
class Content;
}

namespace Dodi {

/// What templates and configs may name of this folder.
void RegisterWidgets(Engine::Content& content);

} // namespace Dodi
