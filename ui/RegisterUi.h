#pragma once

namespace Engine {
class Content;
}

namespace Dodi {

/// Tells the content of the widgets that windows are made of, and of the windows that all features share.
void RegisterUi(Engine::Content& content);

} // namespace Dodi
