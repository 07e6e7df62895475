#pragma once

namespace Engine {

class Content;

/// Lists the components of UI and input for templates, and says how they look in stand-ins.
void RegisterUi(Content& content);

} // namespace Engine
