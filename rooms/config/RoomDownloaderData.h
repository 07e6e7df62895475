#pragma once

#include "engine/content/Config.h"
#include "engine/drawing/Sprite.h"
#include "engine/ui/Image.h"

namespace Dodi {

class RoomDownloaderData final : public Engine::Config {
public:
    std::shared_ptr<Engine::Sprite> roomDownloadIndicator;
    void Describe(Base::Fields& f) override { FIELDS(f, roomDownloadIndicator); }
};

/// For developers: a picture that breathes at the right edge, over everything, while something is downloaded.
class RoomAddressableDebugDownloadIndicator final : public Engine::Component {
public:
    static RoomAddressableDebugDownloadIndicator& Init(const RoomDownloaderData* data);

protected:
    void Update() override;

private:
    Engine::Ref<Engine::Image> image;
};

} // namespace Dodi
