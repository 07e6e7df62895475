#pragma once

namespace Engine {
class Content;
}

namespace Puzzle::Match3 {

/// Registers the components and configs of pieces, elements and bonuses, so that templates can use them.
void RegisterPieces(Engine::Content& content);

} // namespace Puzzle::Match3
