#include "sdk/flow/AppFlowGraphDiagnostics.h"

#include "base/Text.h"
#include "engine/app/Log.h"

#include <algorithm>

namespace AppFlow {

double AppFlowGraphDiagnostics::Elapsed() const {
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void AppFlowGraphDiagnostics::Add(AwaitingLogs kind, std::string item, std::string text) {
    messages.push_back({kind, Elapsed(), std::move(item), std::move(text)});
    if (isFinalized) LogOut(awaiting, true);
}

void AppFlowGraphDiagnostics::MergeDiagnostics(const AppFlowGraphDiagnostics& nested) {
    std::ranges::copy(nested.messages, std::back_inserter(messages));
    if (isFinalized) LogOut(awaiting, true);
}

void AppFlowGraphDiagnostics::LogOut(int awaitingLogs, bool andFinalize) {
    awaiting = awaitingLogs;
    for (const Message& message : messages)
        if (message.kind & awaiting)
            Engine::Log::Error(Base::Format("[{0:F3}]: Item {1}{2}", message.time,
                                            message.item.empty() ? "" : message.item + " ", message.text));
    isFinalized |= andFinalize;
    if (isFinalized) messages.clear();
}

} // namespace AppFlow
