/*
 * Hands a link to the player's browser and records it in the running application, unless it is
 * refused or fails to open.
 */
#include "engine/window/Links.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/window/Window.h"

#include <SDL2/SDL.h>

namespace Engine {

namespace {
struct Opened {
    std::vector<std::string> links;
};
} // namespace

bool OpenLink(const std::string& address) {
    if (!address.starts_with("https://")) {
        Log::Warning("This is no link to a page: " + address);
        return false;
    }
    // Without a display the right side is skipped: the link counts as opened and is recorded.
    if (Window::HasDisplay() && SDL_OpenURL(address.c_str()) != 0) {
        Log::Warning(std::string("A link could not be opened: ") + SDL_GetError());
        return false;
    }
    App().The<Opened>().links.push_back(address);
    return true;
}

const std::vector<std::string>& OpenedLinks() { return App().The<Opened>().links; }

} // namespace Engine
