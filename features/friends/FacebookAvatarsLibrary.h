#pragma once

#include "base/Signal.h"
#include "engine/content/Config.h"
#include "engine/net/Web.h"

#include <deque>
#include <map>
#include <memory>
#include <set>

namespace Engine {
class Sprite;
}
namespace ZephOnline {
struct SocialTournamentsScoredUser;
}

namespace Dodi {

/// Address of the profile pictures in the social network.
class SocialPicturesConfig final : public Engine::Config {
public:
    std::string address; // prefix before the user's id; empty = no pictures
    void Describe(Base::Fields& f) override { FIELDS(f, address); }
};

/// Profile pictures from the social network. Each is downloaded once, and then cached on the device.
class FacebookAvatarsLibrary {
public:
    static FacebookAvatarsLibrary& Instance();
    FacebookAvatarsLibrary();
    ~FacebookAvatarsLibrary() { download.Abort(); }

    /// Raised with the id of a user whose picture was loaded or replaced.
    Base::Signal<const std::string&> AvatarChanged;

    /// Returns null if the picture was not loaded yet.
    std::shared_ptr<Engine::Sprite> TryGetAvatar(const std::string& userId) const;
    /// Loads a picture in the background. A known one is only downloaded again with forceReload. AvatarChanged is
    /// raised if that succeeds.
    void RequestAvatar(const std::string& userId, bool forceReload = false);
    void RequestAvatars(const std::vector<std::string>& userIds, bool forceReload = false);
    /// Requests the pictures of those users who have chosen their profile picture as their avatar.
    void RequestAvatars(const std::vector<ZephOnline::SocialTournamentsScoredUser>& users, bool forceReload = false);
    void ForceReloadAll();

private:
    void LoadNext();
    void Finish(const std::string& userId, std::shared_ptr<Engine::Sprite> sprite);

    const std::shared_ptr<const SocialPicturesConfig> config;
    std::map<std::string, std::shared_ptr<Engine::Sprite>> loadedAvatars;
    std::deque<std::string> loadingQueue; // the first id is being loaded
    std::set<std::string> dirtyIds;       // must be downloaded even if they are in the cache
    bool isLoading = false;
    Engine::WebHandle download;
};

} // namespace Dodi
