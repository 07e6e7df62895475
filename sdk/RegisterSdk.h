#pragma once

namespace Engine {
class Content;
}

namespace Modules::General {

/// Registers the SDK's components, configs and kinds of assets, so that content can use them.
void RegisterSdk(Engine::Content& content);

} // namespace Modules::General
