#pragma once

#include "app/features/FeaturesManager.h"
#include "engine/content/AssetLoad.h"
#include "engine/time/Ask.h"
#include "engine/time/RoutineOf.h"

#include <stdexcept>

namespace Dodi {

/// For content of which single assets come over the network; the game waits for whole packages. Names an asset and the
/// package that brings it.
template <class T>
class AssetBundleLink {
public:
    using Done = std::function<void(std::shared_ptr<T>)>;

    std::string package; // its label; none for what was shipped
    std::string asset;   // its address

    AssetBundleLink() = default;
    /// Each copy asks for it itself.
    AssetBundleLink(const AssetBundleLink& other) : package(other.package), asset(other.asset) {}
    AssetBundleLink& operator=(const AssetBundleLink& other) { return *this = AssetBundleLink(other); }
    AssetBundleLink(AssetBundleLink&&) = default;
    AssetBundleLink& operator=(AssetBundleLink&&) = default;
    AssetBundleLink(std::string package, std::string asset) : package(std::move(package)), asset(std::move(asset)) {}
    /// From now on it names another one of the same package.
    void Setup(std::string newAsset) { *this = AssetBundleLink(package, std::move(newAsset)); }

    /// Calls back when it is there, or with none when it can't be had; not any more after Release. With `isSync` that
    /// is inside this call, unless its package is still to come.
    void Load(IAssetDownloads& downloads, Done onComplete = {}, bool isSync = false) {
        if (asset.empty()) {
            Engine::Log::Error("Fail to load: " + package);
            return onComplete ? onComplete(nullptr) : void();
        }
        if (!IsValid() || request->asset.Current().HasFailed())
            request = std::make_shared<Request>(downloads, Missing(downloads), Engine::AssetLink<T>(asset));
        if (isSync && Missing(downloads) == 0) request->asset.Load().Wait();
        if (request->asset.Current().IsDone()) return onComplete ? onComplete(request->asset.Result()) : void();
        if (onComplete) request->done.SubscribeOnce(std::move(onComplete)).Release();
        if (std::exchange(request->hasBegun, true)) return;
        Bring(downloads, [waiting = std::weak_ptr(request)](bool) { // without it the load fails, and says so
            const auto own = waiting.lock();
            if (!own) return;
            own->arrival = own->asset.Load().WhenDone(
                [own = own.get()](const std::shared_ptr<T>& loaded) { own->done.Raise(loaded); });
        });
    }
    Engine::RoutineOf<std::shared_ptr<T>> LoadAsync(IAssetDownloads& downloads) {
        co_return (co_await Engine::Ask<std::shared_ptr<T>>([&](auto answer) {
            Load(downloads, answer, true);
        })).value_or(nullptr);
    }
    /// For whoever wants to have it as something else than it is here.
    template <class U>
    void Preload(IAssetDownloads& downloads, std::function<void(std::shared_ptr<U>)> onComplete,
                 std::function<void()> onError) {
        Load(
            downloads,
            [onComplete, onError](const std::shared_ptr<T>& loaded) {
                const auto wanted = std::dynamic_pointer_cast<U>(loaded);
                wanted ? onComplete(wanted) : onError();
            },
            true);
    }
    struct DownloadStatus {
        std::int64_t totalBytes = 0;
        float progress = 0;
    };
    /// The package stays on the device; nobody keeps the asset.
    void DownloadAndCache(IAssetDownloads& downloads,
                          std::function<void(std::shared_ptr<T>, DownloadStatus)> onComplete) const {
        const auto own = std::make_shared<AssetBundleLink>(*this);
        own->Load(
            downloads,
            [own, onComplete = std::move(onComplete)](const std::shared_ptr<T>& loaded) {
                const DownloadStatus status{own->GetSize(), own->GetDownloadProgress()};
                own->Release();
                onComplete(loaded, status);
            },
            true);
    }

    /// Somebody has asked for it, and has not released it.
    bool IsValid() const { return request != nullptr; }
    void Release() {
        if (const auto released = std::exchange(request, nullptr)) released->asset.Release();
    }
    /// Of the download, in bytes.
    std::int64_t GetSize() const { return request ? request->size : 0; }
    /// From 0 to 1.
    float GetDownloadProgress() const {
        if (GetSize() == 0) return request ? 1 : 0;
        return 1 - static_cast<float>(Missing(request->downloads)) / static_cast<float>(GetSize());
    }

    // Older tools ask these. A link knows no more than that.
    static constexpr bool IsLoaded = true, IsCached = true, IsDownloading = true;
    [[noreturn]] static std::string AssetBundleName() { throw std::logic_error("not supported"); }

    void Describe(Base::Fields& f) { FIELDS(f, package, asset); }

private:
    struct Request {
        Request(IAssetDownloads& downloads, std::int64_t size, Engine::AssetLink<T> asset)
            : downloads(downloads), size(size), asset(std::move(asset)) {}

        IAssetDownloads& downloads;
        const std::int64_t size;
        Engine::AssetLink<T> asset;
        bool hasBegun = false;
        Base::Signal<std::shared_ptr<T>> done;
        Base::Connection arrival;
    };
    std::int64_t Missing(const IAssetDownloads& downloads) const {
        return package.empty() ? 0 : downloads.GetDownloadSize({package});
    }
    void Bring(IAssetDownloads& downloads, std::function<void(bool)> done) const {
        if (Missing(downloads) == 0) return done ? done(true) : void();
        downloads.Download({package}, Engine::Completion<bool>(std::move(done), false));
    }

    std::shared_ptr<Request> request;
};

} // namespace Dodi
