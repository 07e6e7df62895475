#pragma once

namespace Engine {
class Content;
}

namespace QuonMinigames {

/// Registers the components and configs of all craft minigames, so that content can name them.
void RegisterMinigames(Engine::Content& content);

} // namespace QuonMinigames
