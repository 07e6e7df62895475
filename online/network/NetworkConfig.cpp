#include "online/network/NetworkConfig.h"

#include "engine/app/Log.h"

namespace ZephOnline {

void LogOutputConfig::Out(const std::string& message, LogOutDetalization level) const {
    if (level < detalization) return;
    const std::string text = "LOGOUT MSG: " + message;
    if (messageType == LogMessageType::Normal) Engine::Log::Message(text);
    if (messageType == LogMessageType::Warning) Engine::Log::Warning(text);
    if (messageType == LogMessageType::Error) Engine::Log::Error(text);
}

void ZephNetworkProcessConfig::Describe(Base::Fields& f) {
    f("urlPostfix", urlPostfix)("sendMethod", sendMethod)("timeout", timeout);
    f("needAuthentification", needAuthentification)("workSilently", workSilently);
    f("logOutput", logOutput);
}

const std::string& ZephOnlineFeatureConfig::GetUrlPrefix(HostingType hosting) const {
    return hosting == HostingType::Prod  ? remoteProdUrlPrefix
           : hosting == HostingType::Dev ? remoteDevUrlPrefix
                                         : localUrlPrefix;
}

bool ZephOnlineFeatureConfig::HasServer() const {
    return !localUrlPrefix.empty() || !remoteDevUrlPrefix.empty() || !remoteProdUrlPrefix.empty();
}

const ZephNetworkProcessConfig& ZephOnlineFeatureConfig::FindProcess(const std::string& process) const {
    if (const auto found = processes.find(process); found != processes.end()) return found->second;
    Engine::Log::Error("Feature config " + name + " has no process " + process);
    static const ZephNetworkProcessConfig usual;
    return usual;
}

void ZephOnlineFeatureConfig::Describe(Base::Fields& f) {
    f("localUrlPrefix", localUrlPrefix)("remoteDevUrlPrefix", remoteDevUrlPrefix);
    f("remoteProdUrlPrefix", remoteProdUrlPrefix)("processes", processes);
}

void NetworkConfig::Describe(Base::Fields& f) {
    ZephOnlineFeatureConfig::Describe(f);
    f("hosting", hosting)("gameId", gameId)("clientSecret", clientSecret)("onLoginFailedAction", onLoginFailedAction);
    f("autoRetryRegistration", autoRetryRegistration)("logOutput", logOutput);
}

} // namespace ZephOnline
