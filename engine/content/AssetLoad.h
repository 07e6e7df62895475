#pragma once

#include "base/Signal.h"
#include "base/TypeKey.h"
#include "engine/content/Config.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Routine.h"

#include <optional>

namespace Engine {

// Translates the type that a caller asks for into a kind of asset: a component is found on the root of a template, and
// all classes of configs are one kind.
namespace AssetKinds {

template <class T>
Base::TypeKey Of() {
    if constexpr (std::is_base_of_v<Component, T>)
        return Base::TypeKey::Of<SceneObject>();
    else if constexpr (std::is_base_of_v<Config, T>)
        return Base::TypeKey::Of<Config>();
    else
        return Base::TypeKey::Of<std::remove_const_t<T>>();
}

/// Returns null if the asset is no T.
template <class T>
std::shared_ptr<T> Cast(const std::shared_ptr<void>& asset) {
    if constexpr (std::is_base_of_v<Component, T>) {
        T* component = asset ? static_cast<SceneObject*>(asset.get())->Get<T>() : nullptr;
        return component ? std::shared_ptr<T>(asset, component) : nullptr;
    } else if constexpr (std::is_base_of_v<Config, T>) {
        return std::dynamic_pointer_cast<T>(std::static_pointer_cast<Config>(asset));
    } else {
        return std::static_pointer_cast<T>(asset);
    }
}

} // namespace AssetKinds

/// Handle of a request for an asset. Copies of it are the same request.
class AssetLoad {
public:
    AssetLoad() = default;

    /// True if something was requested and has not been released.
    bool IsValid() const { return request && !request->isReleased; }
    bool IsDone() const { return IsValid() && request->isDone; }
    bool HasFailed() const { return IsDone() && !request->asset; }

    /// Calls `call` once when the load is done, also after a failure. This may happen at once, in a later frame, or
    /// inside a Wait() or Content::Load() for the same asset. Callbacks for one asset are called in the order of the
    /// requests.
    Base::Connection WhenDone(std::function<void()> call) const;
    /// Finishes the load inside this call.
    void Wait() const;
    /// Ends the request: callbacks are dropped, and the asset is unloaded when all its requests are released and
    /// nothing uses it. An asset whose request is never released stays until Content::UnloadUnused().
    void Release();

protected:
    friend class Content;

    struct Request {
        Base::TypeKey kind;
        std::string address;
        std::shared_ptr<void> asset;
        bool isDone = false, isReleased = false;
        Base::Signal<> done;
    };
    explicit AssetLoad(std::shared_ptr<Request> request) : request(std::move(request)) {}

    std::shared_ptr<Request> request;
};

template <class T>
class Loading : public AssetLoad {
public:
    Loading() = default;
    explicit Loading(AssetLoad load) : AssetLoad(std::move(load)) {}

    /// Null until the load is done, after a failure, and if the asset is no T.
    std::shared_ptr<T> Result() const { return IsDone() ? AssetKinds::Cast<T>(request->asset) : nullptr; }

    using AssetLoad::WhenDone;
    Base::Connection WhenDone(std::function<void(std::shared_ptr<T>)> call) const {
        // The request owns the callback, so it exists when that is called.
        return WhenDone([call = std::move(call), owner = request.get()] { call(AssetKinds::Cast<T>(owner->asset)); });
    }
};

inline auto operator co_await(AssetLoad load) {
    return Until([load = std::move(load)] { return !load.IsValid() || load.IsDone(); });
}

/// Address of an asset that is loaded on demand. It holds its own request; a copy of the link has none yet.
template <class T>
class AssetLink {
public:
    AssetLink() = default;
    explicit AssetLink(std::string address) : address(std::move(address)) {}
    AssetLink(const AssetLink& other) : address(other.address) {}
    AssetLink(AssetLink&&) noexcept = default;
    AssetLink& operator=(AssetLink other) noexcept {
        std::swap(address, other.address);
        std::swap(load, other.load);
        return *this;
    }

    /// For example "Rooms/Kitchen", or "Icons/Star" for the sprite "Star" in the atlas "Icons".
    const std::string& Address() const { return address; }
    explicit operator bool() const { return !address.empty(); }

    /// Returns the present request. Starts a new one if there is none or it has failed.
    Loading<T> Load();
    /// Returns the last request, which may be invalid.
    const Loading<T>& Current() const { return load; }
    std::shared_ptr<T> Result() const { return load.Result(); }
    void Release() { load.Release(); }

    friend bool operator==(const AssetLink& a, const AssetLink& b) { return a.address == b.address; }
    friend auto operator<=>(const AssetLink& a, const AssetLink& b) { return a.address <=> b.address; }

    const std::string& ToText() const { return address; }
    static std::optional<AssetLink> FromText(std::string_view text) { return AssetLink(std::string(text)); }

private:
    std::string address;
    Loading<T> load;
};

AssetLoad StartLoading(Base::TypeKey kind, const std::string& address);

template <class T>
Loading<T> AssetLink<T>::Load() {
    if (!load.IsValid() || load.HasFailed()) load = Loading<T>(StartLoading(AssetKinds::Of<T>(), address));
    return load;
}

} // namespace Engine

template <class T>
struct std::hash<Engine::AssetLink<T>> {
    std::size_t operator()(const Engine::AssetLink<T>& link) const { return std::hash<std::string>()(link.Address()); }
};
