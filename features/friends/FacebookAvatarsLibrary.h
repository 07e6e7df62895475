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

/// Where the social network shows the pictures of its members.
class SocialPicturesConfig final : public Engine::Config {
public:
    std::string address; // the id follows; none: there are no pictures
    void Describe(Base::Fields& f) override { FIELDS(f, address); }
};

/// The pictures that players have in their social network. Each is downloaded once and stays on the device.
class FacebookAvatarsLibrary {
public:
    static FacebookAvatarsLibrary& Instance();
    FacebookAvatarsLibrary();
    ~FacebookAvatarsLibrary() { download.Abort(); }

    /// The picture with this id has come, or is another one.
    Base::Signal<const std::string&> AvatarChanged;

    /// None before it has come.
    std::shared_ptr<Engine::Sprite> TryGetAvatar(const std::string& userId) const;
    /// Comes now, later or never. One that is there is only downloaded again when that is forced.
    void RequestAvatar(const std::string& userId, bool forceReload = false);
    /// Of those who show themselves as in the social network.
    void RequestAvatars(const std::vector<ZephOnline::SocialTournamentsScoredUser>& users);
    void ForceReloadAll();

private:
    void LoadNext();
    void Finish(const std::string& userId, std::shared_ptr<Engine::Sprite> sprite);

    const std::shared_ptr<const SocialPicturesConfig> config;
    std::map<std::string, std::shared_ptr<Engine::Sprite>> loadedAvatars;
    std::deque<std::string> loadingQueue; // the first one is under way
    std::set<std::string> dirtyIds;       // what the device has is not good enough
    bool isLoading = false;
    Engine::WebHandle download;
};

} // namespace Dodi
