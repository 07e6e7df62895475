#pragma once

#include "base/EnumNames.h"
#include "engine/content/Config.h"
#include "engine/net/Web.h"

#include <map>

namespace ZephOnline {

/// What the log has of requests: all from a level on.
struct LogOutputConfig {
    enum class LogOutDetalization { Unknown, Unimportant, Medium, Important };
    enum class LogMessageType { Unknown, Normal, Warning, Error };
    friend ENUM_NAMES(LogOutDetalization, Unknown, Unimportant, Medium, Important);
    friend ENUM_NAMES(LogMessageType, Unknown, Normal, Warning, Error);

    LogOutDetalization detalization = LogOutDetalization::Unimportant;
    LogMessageType messageType = LogMessageType::Normal; // Unknown: nothing

    void Out(const std::string& message, LogOutDetalization level) const;
    void Describe(Base::Fields& f) { FIELDS(f, detalization, messageType); }
};

/// How one kind of request travels.
struct ZephNetworkProcessConfig {
    std::string urlPostfix;
    Engine::WebMethod sendMethod = Engine::WebMethod::Get; // Get and Delete carry none of the request's fields
    float timeout = 10;
    bool needAuthentification = false;
    bool workSilently = false; // the player is not told when it has failed
    LogOutputConfig::LogOutDetalization logOutput = LogOutputConfig::LogOutDetalization::Unknown;

    void Describe(Base::Fields& f);
};

enum class HostingType { Local, Dev, Prod, ForcedByClient };
ENUM_NAMES(HostingType, Local, Dev, Prod, ForcedByClient);

/// Where an online service has its server, and how its requests get there.
class ZephOnlineFeatureConfig : public Engine::Config {
public:
    std::string localUrlPrefix = "-", remoteDevUrlPrefix = "-", remoteProdUrlPrefix = "-"; // "-": there is none
    std::map<std::string, ZephNetworkProcessConfig> processes; // by the names of the requests' process types

    const std::string& GetUrlPrefix(HostingType hosting) const;
    /// The game as it is shipped may have none.
    bool HasServer() const;
    bool HasServer(HostingType hosting) const;
    const ZephNetworkProcessConfig& FindProcess(const std::string& process) const;
    void Describe(Base::Fields& f) override;
};

enum class OnLoginFailAction { Registration, Relogin, Fail };
ENUM_NAMES(OnLoginFailAction, Registration, Relogin, Fail);

class NetworkConfig : public ZephOnlineFeatureConfig {
public:
    HostingType hosting = HostingType::ForcedByClient;
    std::string gameId, clientSecret; // packed by LZFCompression
    OnLoginFailAction onLoginFailedAction = OnLoginFailAction::Registration;
    bool autoRetryRegistration = false;
    LogOutputConfig logOutput;

    void Describe(Base::Fields& f) override;
};

} // namespace ZephOnline
