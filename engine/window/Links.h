#pragma once

#include <string>
#include <vector>

namespace Engine {

/// Shows a page of the web in the player's browser. Other links than "https://…" are refused. Without a display nothing
/// is shown, and only OpenedLinks() tells of it.
bool OpenLink(const std::string& address);

/// Of the running application, the latest last.
const std::vector<std::string>& OpenedLinks();

} // namespace Engine
