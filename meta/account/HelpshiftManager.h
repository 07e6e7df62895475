#pragma once

#include "base/Lifetime.h"
#include "engine/content/Config.h"
#include "engine/content/Json.h"
#include "engine/ui/Button.h"

#include <functional>

namespace Dodi {

class Match3Progress;
class StorageManager;
class ZephOnlineManager;

/// Where the players' letters are read. Without a domain there is nobody to write to.
struct HelpshiftConfig final : Engine::Config {
    std::string platformId, domain;

    void Describe(Base::Fields& f) override { FIELDS(f, platformId, domain); }
};

/// Lets the player write to the makers of the game. They see who he is and how far he has come.
class HelpshiftManager {
public:
    HelpshiftManager(const ZephOnlineManager& online, StorageManager& storage, const Match3Progress& progress,
                     std::function<std::string(int level)> getLevelUid);
    HelpshiftManager(const HelpshiftManager&) = delete;
    ~HelpshiftManager();

    /// That of this game; null without one.
    static HelpshiftManager* Instance();

    /// In the browser, on a page of the support service. Where there is none, a message says so.
    void ShowChat() { Show("chat"); }
    /// What others have asked.
    void ShowFAQ() { Show("faq"); }
    /// Asks the player when he has not been asked yet.
    static void CheckPermissionsAndroid(const std::string& permission, const std::function<void(bool)>& onChecked);
    /// What the service was told last.
    const Engine::Json& Conversation() const { return conversation; }

private:
    void Show(const std::string& page);
    void Open(const std::string& page) const;
    Engine::Json CustomMetaData() const;

    const ZephOnlineManager& online;
    StorageManager& storage;
    const Match3Progress& progress;
    const std::function<std::string(int)> getLevelUid;
    Engine::Json conversation;
    Base::Lifetime lifetime; // the player may take his time to answer
};

/// Wherever a designer puts it, its button leads to the support.
class HelpshiftButton final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Button>;

    void Describe(Base::Fields&) override {}

protected:
    void Created() override;
};

} // namespace Dodi
