#pragma once

namespace Engine {

class Content;

/// Tells the content of everything that the engine itself has: components, kinds of assets and how they look in
/// stand-ins.
void RegisterEngine(Content& content);

} // namespace Engine
