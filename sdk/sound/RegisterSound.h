#pragma once

namespace Engine {
class Content;
}

namespace Modules::Sound {

/// Lets templates name the components of sounds, and the content find their configs, which stand beside the recordings.
void RegisterSound(Engine::Content& content);

} // namespace Modules::Sound
