#pragma once

#include "engine/app/Application.h"

#include <cstdint>
#include <string>

/// What only other phones do for a game. Code that is written for all of them finds it here, too.
namespace Modules::General {

class FeskMemoryWarningManager {
public:
    /// As long as the answer is held.
    [[nodiscard]] static Base::Connection RegisterMemoryWarning(std::function<void()> callback) {
        return Engine::App().LowMemory.Subscribe(std::move(callback));
    }
};

class FeskRatePopupManager {
public:
    static constexpr bool IsAvalaiblePopUp = false;
    static void ShowPopUp() {}
};

class FeskSwipeHandlerManager {
public:
    static void Update() {}
    static std::string PopHistory() { return {}; }
};

class FeskSystemSharingManager {
public:
    /// A picture, which is a path, a texture, or its bytes with its width and its height; and an address.
    template <class... PictureAndUrl>
    static void Share(const std::string& /*text*/, const PictureAndUrl&...) {}
};

/// Pictures that the phone reads by itself.
class ITextureLoader {
public:
    struct TextureInfo {
        bool exist = false;
        std::int32_t width = 0, height = 0;
    };
    using Callback = std::function<void(void* textureId, void* newTexturePointer)>;

    virtual ~ITextureLoader() = default;
    virtual void Init(Callback onLoad, Callback onFail) = 0;
    virtual TextureInfo GetInfo(const std::string& imagePath) = 0;
    /// Null when there is none.
    virtual void* LoadTexture(const std::string& imagePath, bool doMipMaps) = 0;
    virtual void* LoadTextureAsync(const std::string& imagePath, bool doMipMaps) = 0;
    virtual void ReleaseTexture(void* texturePointer) = 0;
    virtual void Deinit() = 0;
};

class FeskTextureLoader final : public ITextureLoader {
public:
    void Init(Callback onLoad, Callback onFail) override { load = std::move(onLoad), fail = std::move(onFail); }
    TextureInfo GetInfo(const std::string&) override { return {}; }
    void* LoadTexture(const std::string&, bool) override { return nullptr; }
    void* LoadTextureAsync(const std::string&, bool) override { return nullptr; }
    void ReleaseTexture(void*) override {}
    void Deinit() override { load = fail = nullptr; }

    void OnTextureLoad(void* id, void* pointer) const { load ? load(id, pointer) : void(); }
    void OnTextureFail(void* id, void* pointer) const { fail ? fail(id, pointer) : void(); }

private:
    Callback load, fail;
};

} // namespace Modules::General
