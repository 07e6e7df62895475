#pragma once

#include "base/EnumNames.h"
#include "engine/content/Config.h"
#include "engine/net/Web.h"

#include <map>

namespace ZephOnline {

/// What is logged about requests: all messages from a certain importance on.
struct LogOutputConfig {
    enum class LogOutDetalization { Unknown, Unimportant, Medium, Important };
    enum class LogMessageType { Unknown, Normal, Warning, Error };
    friend ENUM_NAMES(LogOutDetalization, Unknown, Unimportant, Medium, Important);
    friend ENUM_NAMES(LogMessageType, Unknown, Normal, Warning, Error);

    LogOutDetalization detalization = LogOutDetalization::Unimportant;
    LogMessageType messageType = LogMessageType::Normal; // Unknown: no messages

    void Out(const std::string& message, LogOutDetalization level) const;
    void Describe(Base::Fields& f) { FIELDS(f, detalization, messageType); }
};

/// Settings for one kind of request.
struct ZephNetworkProcessConfig {
    std::string urlPostfix;
    Engine::WebMethod sendMethod = Engine::WebMethod::Get; // Get and Delete requests have no body
    float timeout = 10;                                    // seconds
    bool needAuthentification = false;
    bool workSilently = false; // the player gets no error message
    /// Importance of the log messages about these requests.
    LogOutputConfig::LogOutDetalization logOutput = LogOutputConfig::LogOutDetalization::Unknown;

    void Describe(Base::Fields& f);
};

enum class HostingType { Local, Dev, Prod, ForcedByClient };
ENUM_NAMES(HostingType, Local, Dev, Prod, ForcedByClient);

/// Address of an online service, and settings for its requests.
class ZephOnlineFeatureConfig : public Engine::Config {
public:
    std::string localUrlPrefix = "-", remoteDevUrlPrefix = "-", remoteProdUrlPrefix = "-"; // "-": no server
    std::map<std::string, ZephNetworkProcessConfig> processes; // by the names of the requests' ProcessType

    const std::string& GetUrlPrefix(HostingType hosting) const;
    /// Whether there is a server for any hosting, or for the given one. Released games may have none.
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
    std::string gameId, clientSecret; // packed by LZFCompression::CompressToText()
    OnLoginFailAction onLoginFailedAction = OnLoginFailAction::Registration;
    bool autoRetryRegistration = false;
    LogOutputConfig logOutput;

    void Describe(Base::Fields& f) override;
};

} // namespace ZephOnline
