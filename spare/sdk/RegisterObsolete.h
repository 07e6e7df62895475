#pragma once

namespace Engine {
class Content;
}

namespace Modules::General {

/// Registers the components of the old sound system and the old object pools, for templates that still name them. The
/// game has no such templates.
void RegisterObsolete(Engine::Content& content);

} // namespace Modules::General
