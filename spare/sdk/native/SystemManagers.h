#pragma once

#include "base/Guid.h"
#include "engine/app/Application.h"
#include "sdk/device/SystemPopupService.h"
#include "sdk/log/CustomDebug.h"
#include "sdk/native/FeskActivity.h"
#include "sdk/services/Services.h"

#include <map>
#include <optional>
#include <stdexcept>

// Managers that code for several platforms expects. Most functions do nothing, because only other platforms have them.
namespace Modules::General {

/// Popups of the phone. Only the one without buttons is shown; for others use SystemPopupService.
class FeskSystemPopupManager {
public:
    using Text = std::optional<std::string>;
    using Callback = std::function<void()>;

    /// Must be called first: otherwise the other functions throw, unless there is a SystemPopupService.
    static void Initialize() { GetState().isInitialized = true; }
    static void ShowPopupWithoutButtons(const Text& title, const Text& message) {
        CheckInitialization();
        FeskActivity::ShowPopup(CheckText(title), CheckText(message), false, {}, false);
    }
    static void HidePopupWithoutButtons() {
        CheckInitialization();
        Services::GetOrCreateService<SystemPopupService>().HidePopupWithoutButtons();
    }
    template <class... Contents>
    static void ShowPopUp(const Contents&...) {
        CheckInitialization();
    }
    template <class... Contents>
    static void ShowPopUpWithTwoButtons(const Contents&...) {
        CheckInitialization();
    }
    static void CheckInitialization() {
        if (!GetState().isInitialized && !Services::GetService<SystemPopupService>())
            throw std::logic_error("FeskSystemPopupManager: You need to Initialize() it first!");
    }

    static std::string CheckText(const Text& value) {
        if (!value) CustomDebug::LogWarning("Provided value is null");
        return value.value_or("");
    }
    /// Registers a callback that the phone can call once, and returns its name. Empty if there is no callback.
    static std::string CheckCallback(Callback callback) {
        return callback ? GetState().sendersCallback.emplace(Base::NewGuid(), std::move(callback)).first->first : "";
    }
    /// Called by the phone with the name of a registered callback. Does nothing if that was called before.
    static void PopUpManagerCallback(const std::string& callbackName) {
        if (const auto sender = GetState().sendersCallback.extract(callbackName)) sender.mapped()();
    }

private:
    struct State {
        bool isInitialized = false;
        std::map<std::string, Callback> sendersCallback; // by name
    };
    static State& GetState() { return Engine::App().The<State>(); }
};

class FeskMemoryWarningManager {
public:
    /// The callback is called as long as the returned connection exists.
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
    /// `PictureAndUrl` is a path, a texture, or bytes with width and height, followed by a link.
    template <class... PictureAndUrl>
    static void Share(const std::string& /*text*/, const PictureAndUrl&...) {}
};

/// Loader for textures that the phone reads itself.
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
    /// Returns null if there is no such picture.
    virtual void* LoadTexture(const std::string& imagePath, bool doMipMaps) = 0;
    virtual void* LoadTextureAsync(const std::string& imagePath, bool doMipMaps) = 0;
    virtual void ReleaseTexture(void* texturePointer) = 0;
    virtual void Deinit() = 0;
};

class FeskTextureLoader final : public ITextureLoader {
public:
    void Init(Callback onLoad, Callback onFail) override { loaded = std::move(onLoad), failed = std::move(onFail); }
    TextureInfo GetInfo(const std::string&) override { return {}; }
    void* LoadTexture(const std::string&, bool) override { return nullptr; }
    void* LoadTextureAsync(const std::string&, bool) override { return nullptr; }
    void ReleaseTexture(void*) override {}
    void Deinit() override { loaded = failed = nullptr; }

    void OnTextureLoad(void* id, void* pointer) const {
        if (loaded) loaded(id, pointer);
    }
    void OnTextureFail(void* id, void* pointer) const {
        if (failed) failed(id, pointer);
    }

private:
    Callback loaded, failed;
};

} // namespace Modules::General
