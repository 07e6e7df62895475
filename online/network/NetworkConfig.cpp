/*
 * Decides which log messages get out, which address prefix belongs to a hosting, and which
 * settings apply to a request. The lookups always give a result: an unknown process name leads to
 * default settings, and a hosting other than Dev or Prod, so ForcedByClient too, to the local
 * prefix.
 */
#include "online/network/NetworkConfig.h"

#include "engine/app/Log.h"

namespace ZephOnline {

// Levels compare in the order of the enum: with the default threshold Unimportant, a message of
// level Unknown is dropped and one of level Medium gets out.
void LogOutputConfig::Out(const std::string& message, LogOutDetalization level) const {
    if (level < detalization) return;
    const std::string text = "LOGOUT MSG: " + message;
    if (messageType == LogMessageType::Normal) Engine::Log::Message(text);
    if (messageType == LogMessageType::Warning) Engine::Log::Warning(text);
    if (messageType == LogMessageType::Error) Engine::Log::Error(text);
}

void ZephNetworkProcessConfig::Describe(Base::Fields& f) {
    FIELDS(f, urlPostfix, sendMethod, timeout, needAuthentification, workSilently, logOutput);
}

const std::string& ZephOnlineFeatureConfig::GetUrlPrefix(HostingType hosting) const {
    return hosting == HostingType::Prod  ? remoteProdUrlPrefix
           : hosting == HostingType::Dev ? remoteDevUrlPrefix
                                         : localUrlPrefix;
}

bool ZephOnlineFeatureConfig::HasServer() const {
    return HasServer(HostingType::Local) || HasServer(HostingType::Dev) || HasServer(HostingType::Prod);
}

bool ZephOnlineFeatureConfig::HasServer(HostingType hosting) const {
    const std::string& prefix = GetUrlPrefix(hosting);
    return !prefix.empty() && prefix != "-";
}

const ZephNetworkProcessConfig& ZephOnlineFeatureConfig::FindProcess(const std::string& process) const {
    if (const auto found = processes.find(process); found != processes.end()) return found->second;
    Engine::Log::Error("Feature config " + name + " has no process " + process);
    // Static, because callers keep the returned reference beyond this call, as Network::Call does.
    static const ZephNetworkProcessConfig defaults;
    return defaults;
}

void ZephOnlineFeatureConfig::Describe(Base::Fields& f) {
    FIELDS(f, localUrlPrefix, remoteDevUrlPrefix, remoteProdUrlPrefix, processes);
}

void NetworkConfig::Describe(Base::Fields& f) {
    ZephOnlineFeatureConfig::Describe(f);
    FIELDS(f, hosting, gameId, clientSecret, onLoginFailedAction, autoRetryRegistration, logOutput);
}

} // namespace ZephOnline
