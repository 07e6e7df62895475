#pragma once

#include "app/downloads/AssetDownloads.h"
#include "engine/content/AssetLoad.h"
#include "engine/time/Ask.h"
#include "engine/time/RoutineOf.h"

#include <stdexcept>

namespace Dodi {

/// Link to an asset and to the package that contains it, for assets that are downloaded one by one. The game downloads
/// whole packages in advance instead.
template <class T>
class AssetBundleLink {
public:
    using Done = std::function<void(std::shared_ptr<T>)>;

    std::string package; // label of the package; empty = shipped with the application
    std::string asset;   // address of the asset

    AssetBundleLink() = default;
    /// Copies only the names. The copy must load the asset itself.
    AssetBundleLink(const AssetBundleLink& other) : package(other.package), asset(other.asset) {}
    AssetBundleLink& operator=(const AssetBundleLink& other) { return *this = AssetBundleLink(other); }
    AssetBundleLink(AssetBundleLink&&) = default;
    AssetBundleLink& operator=(AssetBundleLink&&) = default;
    AssetBundleLink(std::string package, std::string asset) : package(std::move(package)), asset(std::move(asset)) {}
    /// Links to another asset of the same package.
    void Setup(std::string newAsset) { *this = AssetBundleLink(package, std::move(newAsset)); }

    /// Loads the asset, after downloading its package if needed, and passes it to `onComplete`; null if that fails.
    /// `onComplete` is not called after Release(). With `isSync` it is called at once, unless the package must be
    /// downloaded first.
    void Load(IAssetDownloads& downloads, Done onComplete = {}, bool isSync = false) {
        if (asset.empty()) {
            Engine::Log::Error("Fail to load: " + package);
            if (onComplete) onComplete(nullptr);
            return;
        }
        if (!IsValid() || request->asset.Current().HasFailed())
            request = std::make_shared<Request>(downloads, MissingBytes(downloads), Engine::AssetLink<T>(asset));
        if (isSync && MissingBytes(downloads) == 0) request->asset.Load().Wait();
        if (request->asset.Current().IsDone()) {
            if (onComplete) onComplete(request->asset.Result());
            return;
        }
        if (onComplete) request->done.SubscribeOnce(std::move(onComplete)).Release();
        if (std::exchange(request->hasBegun, true)) return;
        // after a failed download, loading fails and reports it
        DownloadPackage(downloads, [weakRequest = std::weak_ptr(request)](bool) {
            const auto running = weakRequest.lock();
            if (!running) return;
            running->loading = running->asset.Load().WhenDone(
                [running = running.get()](const std::shared_ptr<T>& loaded) { running->done.Raise(loaded); });
        });
    }
    Engine::RoutineOf<std::shared_ptr<T>> LoadAsync(IAssetDownloads& downloads) {
        co_return (co_await Engine::Ask<std::shared_ptr<T>>([&](auto done) {
            Load(downloads, done, true);
        })).value_or(nullptr);
    }
    /// Loads the asset for callers that need it as another type U. Calls `onError` if the asset can't be loaded or is
    /// no U.
    template <class U>
    void Preload(IAssetDownloads& downloads, std::function<void(std::shared_ptr<U>)> onComplete,
                 std::function<void()> onError) {
        Load(
            downloads,
            [onComplete, onError](const std::shared_ptr<T>& loaded) {
                const auto converted = std::dynamic_pointer_cast<U>(loaded);
                if (converted)
                    onComplete(converted);
                else
                    onError();
            },
            true);
    }
    struct DownloadStatus {
        std::int64_t totalBytes = 0;
        float progress = 0;
    };
    /// Downloads the package, which then stays on the device. The asset is only loaded for the callback.
    void DownloadAndCache(IAssetDownloads& downloads,
                          std::function<void(std::shared_ptr<T>, DownloadStatus)> onComplete) const {
        const auto link = std::make_shared<AssetBundleLink>(*this);
        link->Load(
            downloads,
            [link, onComplete = std::move(onComplete)](const std::shared_ptr<T>& loaded) {
                const DownloadStatus status{link->GetSize(), link->GetDownloadProgress()};
                link->Release();
                onComplete(loaded, status);
            },
            true);
    }

    /// Returns true between Load() and Release().
    bool IsValid() const { return request != nullptr; }
    void Release() {
        if (const auto released = std::exchange(request, nullptr)) released->asset.Release();
    }
    /// Size of the download in bytes; 0 if the package was on the device already.
    std::int64_t GetSize() const { return request ? request->size : 0; }
    /// Progress of the download, from 0 to 1.
    float GetDownloadProgress() const {
        if (GetSize() == 0) return request ? 1 : 0;
        return 1 - static_cast<float>(MissingBytes(request->downloads)) / static_cast<float>(GetSize());
    }

    // Required by old tools. A link does not know its state, so the values are constant.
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
        Base::Connection loading;
    };
    std::int64_t MissingBytes(const IAssetDownloads& downloads) const {
        return package.empty() ? 0 : downloads.GetDownloadSize({package});
    }
    void DownloadPackage(IAssetDownloads& downloads, std::function<void(bool)> done) const {
        if (MissingBytes(downloads) == 0) return done(true);
        downloads.Download({package}, Engine::Completion<bool>(std::move(done), false));
    }

    std::shared_ptr<Request> request;
};

} // namespace Dodi
