#pragma once

namespace Engine {
class Content;
}

namespace Puzzle::Match3 {

/// Registers the components and configs of this folder, so that templates can use them.
void RegisterBoard(Engine::Content& content);

} // namespace Puzzle::Match3
