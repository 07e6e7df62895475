/*
 * Loads profile pictures one after another, and keeps them in memory and in a cache folder.
 * RequestAvatar() puts an id in the queue, LoadNext() takes the picture from the cache or the
 * network, and Finish() removes the id, stores the sprite and raises AvatarChanged. An id stays at
 * the front of the queue while it is loaded, and isLoading keeps a second chain of downloads from
 * starting.
 */
#include "features/friends/FacebookAvatarsLibrary.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Sprite.h"
#include "engine/files/Files.h"
#include "online/services/SocialTournaments.h"

#include <algorithm>
#include <optional>

namespace Dodi {

using Engine::App;

namespace {

/// Returns the path of a cached picture. Empty if the id can't be a file name.
std::string CachePath(const std::string& userId) {
    return Engine::Files::IsName(userId) ? App().settings.dataFolder + "/cache/FBAvatars/" + userId : "";
}

std::shared_ptr<Engine::Sprite> ToSprite(const std::optional<std::string>& bytes, const std::string& userId) {
    // Null stands for a missing file as well as for bytes that are no picture, so a damaged cache
    // file is downloaded again.
    if (!bytes) return nullptr;
    constexpr int maxSide = 512; // pixels; there may be hundreds of pictures
    const auto texture = Engine::ReadPicture(*bytes, "the picture of " + userId, maxSide);
    return texture ? std::make_shared<Engine::Sprite>(*texture) : nullptr;
}

} // namespace

FacebookAvatarsLibrary& FacebookAvatarsLibrary::Instance() { return App().The<FacebookAvatarsLibrary>(); }

FacebookAvatarsLibrary::FacebookAvatarsLibrary()
    : config(App().content.Load<SocialPicturesConfig>("features/friends/SocialPicturesConfig")) {}

std::shared_ptr<Engine::Sprite> FacebookAvatarsLibrary::TryGetAvatar(const std::string& userId) const {
    const auto found = loadedAvatars.find(userId);
    return found == loadedAvatars.end() ? nullptr : found->second;
}

void FacebookAvatarsLibrary::RequestAvatar(const std::string& userId, bool forceReload) {
    if (userId.empty() || (!forceReload && loadedAvatars.contains(userId))) return;
    // Noted before the test for duplicates, so that a forced request also counts for an id that is
    // already waiting.
    if (forceReload) dirtyIds.insert(userId);
    if (std::ranges::count(loadingQueue, userId) > 0) return;
    loadingQueue.push_back(userId);
    // Just the request that finds the loader idle starts it; later ids are picked up from the
    // queue.
    if (!std::exchange(isLoading, true)) LoadNext();
}

void FacebookAvatarsLibrary::RequestAvatars(const std::vector<std::string>& userIds, bool forceReload) {
    for (const std::string& userId : userIds) RequestAvatar(userId, forceReload);
}

void FacebookAvatarsLibrary::RequestAvatars(const std::vector<ZephOnline::SocialTournamentsScoredUser>& users,
                                            bool forceReload) {
    for (auto& user : users)
        if (user.avatarType == ZephOnline::TypeOfAvatar::Facebook) RequestAvatar(user.avatar, forceReload);
}

void FacebookAvatarsLibrary::ForceReloadAll() {
    std::vector<std::string> userIds;
    for (auto& [userId, sprite] : loadedAvatars) userIds.push_back(userId);
    RequestAvatars(userIds, true);
}

void FacebookAvatarsLibrary::LoadNext() {
    while (!loadingQueue.empty()) {
        // The id is copied, because Finish() pops the front of the queue and uses the id
        // afterwards.
        const std::string userId = loadingQueue.front(), file = CachePath(userId);
        const bool isDirty = dirtyIds.erase(userId) > 0;
        auto stored = ToSprite(file.empty() ? std::nullopt : Engine::Files::Read(file), userId);
        // Without an address the cached picture has to do, even for a forced request. If there is
        // none either, Finish() merely drops the id.
        if ((stored && !isDirty) || !config || config->address.empty()) {
            Finish(userId, std::move(stored));
            continue;
        }
        // The handle is kept for the destructor, which aborts the download because the callback
        // uses `this`. Answers are limited to 4 << 20 bytes, which is 4 MiB.
        download =
            App().web.Send({.address = config->address + "/" + Base::EscapeForAddress(userId) + "/picture?type=square",
                            .maxBytes = 4 << 20},
                           [this, userId, file, stored](const Engine::WebAnswer& response) {
                               auto sprite = response ? ToSprite(response.body, userId) : nullptr;
                               // Written after decoding, so that an error page can't replace a
                               // good file. If the download fails, the stored picture is used.
                               if (sprite && !file.empty()) Engine::Files::Write(file, response.body);
                               Finish(userId, sprite ? sprite : stored);
                               LoadNext();
                           });
        // isLoading stays true here; the callback continues the chain.
        return;
    }
    isLoading = false;
}

void FacebookAvatarsLibrary::Finish(const std::string& userId, std::shared_ptr<Engine::Sprite> sprite) {
    // Removed even without a picture, so that the queue moves on and the id can be requested
    // again.
    loadingQueue.pop_front();
    if (!sprite) return;
    loadedAvatars[userId] = std::move(sprite);
    // An exception must not stop the downloads that follow.
    Engine::Guarded("a subscriber to AvatarChanged", [&] { AvatarChanged.Raise(userId); });
}

} // namespace Dodi
