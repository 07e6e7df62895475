#pragma once

namespace Engine {
class Content;
}

namespace QuonMinigames {

/// Lets templates and configs name the classes of the craft minigames.
void RegisterMinigames(Engine::Content& content);

} // namespace QuonMinigames
