#pragma once

namespace Engine {

class Content;

void RegisterDrawing(Content& content);

} // namespace Engine
