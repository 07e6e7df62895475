#pragma once

namespace Engine {
class Content;
}

namespace Modules::General {

/// Tells the content of the components, configs and kinds of assets that the SDK has.
void RegisterSdk(Engine::Content& content);

} // namespace Modules::General
