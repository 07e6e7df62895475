#pragma once

namespace Engine {
class Content;
}

namespace Dodi {

/// For hosts whose templates and configs name what stands here. The game's name none of it.
void RegisterSpare(Engine::Content& content);

} // namespace Dodi
