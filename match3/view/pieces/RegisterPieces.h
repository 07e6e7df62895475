#pragma once

namespace Engine {
class Content;
}

namespace Puzzle::Match3 {

/// Makes known to templates what shows the pieces.
void RegisterPieces(Engine::Content& content);

} // namespace Puzzle::Match3
