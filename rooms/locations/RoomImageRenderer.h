#pragma once

#include "engine/scene/Component.h"
#include "engine/time/Routine.h"

#include <functional>
#include <memory>
#include <string>

namespace Engine {
class Texture;
}

namespace Dodi {

class Room;

/// Takes pictures of a room as it is now.
class RoomImageRenderer final : public Engine::Component {
public:
    using OnPicture = std::function<void(std::shared_ptr<Engine::Texture>)>;
    using OnFile = std::function<void(const std::string& png)>;

    /// Size of a whole picture, in pixels. One pixel is one unit of the room.
    Base::Vector2 TargetResolution{1342, 2182};

    /// Returns null without a graphics device.
    std::shared_ptr<Engine::Texture> Render(const Room& room) const { return Render(room, TargetResolution); }
    /// Renders a picture that is `downscale` times smaller. Calls `onPicture` at once, and `onFile` with a PNG file in
    /// the next frame. Does nothing while another file is being made.
    void Render(const Room& room, int downscale, const OnPicture& onPicture, OnFile onFile);
    /// Renders a picture of any size, with the same callbacks, and also while another file is being made.
    void Render(const Room& room, Base::Vector2 resolution, const OnPicture& onPicture, OnFile onFile);

    void Describe(Base::Fields& f) override { f("targetResolution", TargetResolution); }

private:
    std::shared_ptr<Engine::Texture> Render(const Room& room, Base::Vector2 pixels) const;

    Engine::RoutineHandle makingFile; // ends early if the object is switched off
};

} // namespace Dodi
