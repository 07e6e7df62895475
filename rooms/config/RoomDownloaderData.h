#pragma once

#include "engine/content/Config.h"
#include "engine/drawing/Sprite.h"
#include "engine/ui/Image.h"

namespace Dodi {

/// Config of the download indicator below.
class RoomDownloaderData final : public Engine::Config {
public:
    std::shared_ptr<Engine::Sprite> roomDownloadIndicator;
    void Describe(Base::Fields& f) override { FIELDS(f, roomDownloadIndicator); }
};

/// Debug overlay for developers: a pulsing picture at the right edge of the screen, shown while content is downloaded.
class RoomAddressableDebugDownloadIndicator final : public Engine::Component {
public:
    /// Creates the overlay. If the config has no picture, logs an error and shows a plain square.
    static RoomAddressableDebugDownloadIndicator& Init(const RoomDownloaderData* data);

protected:
    void Update() override;

private:
    Engine::Ref<Engine::Image> image;
};

} // namespace Dodi
