#pragma once

namespace Engine {
class Content;
}

namespace Modules::General {

/// What templates may name when they were made for the older sounds and pools of the SDK. The game has none of those.
void RegisterObsolete(Engine::Content& content);

} // namespace Modules::General
