#pragma once

namespace Engine {
class Content;
}

namespace Dodi {

/// Registers the components and configs of this folder, except for those of RegisterObsolete(), so that templates and
/// configs can name them. The game doesn't call this: its content names none of them.
void RegisterSpare(Engine::Content& content);

} // namespace Dodi
