#include "online/network/NetworkConfig.h"

#include "engine/app/Log.h"

namespace ZephOnline {

void ZephNetworkProcessConfig::Describe(Base::Fields& f) {
    f("urlPostfix", urlPostfix)("sendMethod", sendMethod)("timeout", timeout);
    f("needAuthentification", needAuthentification)("workSilently", workSilently);
}

const std::string& ZephOnlineFeatureConfig::GetUrlPrefix(HostingType hosting) const {
    return hosting == HostingType::Prod  ? remoteProdUrlPrefix
           : hosting == HostingType::Dev ? remoteDevUrlPrefix
                                         : localUrlPrefix;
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
    f("autoRetryRegistration", autoRetryRegistration);
}

} // namespace ZephOnline
