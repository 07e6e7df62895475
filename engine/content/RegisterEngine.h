#pragma once

namespace Engine {

class Content;

/// Registers all components and kinds of assets of the engine, and how they look in stand-ins.
void RegisterEngine(Content& content);

} // namespace Engine
