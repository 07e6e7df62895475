#pragma once

namespace Engine {

class Content;

/// Registers the components of the UI and of input for templates, and how they look in templates without a design (see
/// StandIns).
void RegisterUi(Content& content);

} // namespace Engine
