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

/// Address of the support service. Without a domain there is none.
struct HelpshiftConfig final : Engine::Config {
    std::string platformId, domain;

    void Describe(Base::Fields& f) override { FIELDS(f, platformId, domain); }
};

/// Lets the player contact support, which gets the player's id, progress and purchases.
class HelpshiftManager {
public:
    HelpshiftManager(const ZephOnlineManager& online, StorageManager& storage, const Match3Progress& progress,
                     std::function<std::string(int level)> getLevelUid);
    HelpshiftManager(const HelpshiftManager&) = delete;
    ~HelpshiftManager();

    /// Returns the manager of the running game, or null.
    static HelpshiftManager* Instance();

    /// Opens the support chat in the browser. If there is no support service, a message says so.
    void ShowChat() { Show("chat"); }
    /// Opens the frequently asked questions.
    void ShowFAQ() { Show("faq"); }
    /// Asks the player for a permission, unless it has been granted already. `onChecked` gets the result.
    static void CheckPermissionsAndroid(const std::string& permission, const std::function<void(bool)>& onChecked);
    /// Data that was passed to the support service last.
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
    Base::Lifetime lifetime; // the player may answer after this object is gone
};

/// Makes the button of its object open the support chat.
class HelpshiftButton final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Button>;

    void Describe(Base::Fields&) override {}

protected:
    void Created() override;
};

} // namespace Dodi
