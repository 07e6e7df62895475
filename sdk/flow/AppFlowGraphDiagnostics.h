#pragma once

#include <chrono>
#include <string>
#include <vector>

namespace AppFlow {

/// Log of one run of a flow with times, to find out which items make the start of the game slow.
class AppFlowGraphDiagnostics {
public:
    /// Kinds of messages, as flags.
    enum AwaitingLogs {
        None = 0,
        FlowMessages = 1,
        StageStarting = 2,
        StageSyncComplete = 4,  // Start() has returned, or completed an output
        StageAsyncComplete = 8, // an output was completed
        OtherComments = 16,
        All = 65535,
    };

    /// Seconds since the flow was started.
    double Elapsed() const;

    void Add(AwaitingLogs kind, std::string item, std::string text);
    /// Adds a remark that an item makes about itself.
    void AddComment(std::string item, const std::string& comment) {
        Add(OtherComments, std::move(item), "Comment: " + comment);
    }
    /// Adds the messages of a nested flow. Their times still count from the start of that flow.
    void MergeDiagnostics(const AppFlowGraphDiagnostics& nested);

    /// Writes messages of these kinds to the log, as errors. After a call with `andFinalize`, messages are no longer
    /// kept: later ones are written at once.
    void LogOut(int awaitingLogs, bool andFinalize);

private:
    struct Message {
        AwaitingLogs kind;
        double time;
        std::string item, text;
    };
    const std::chrono::steady_clock::time_point start = std::chrono::steady_clock::now();
    std::vector<Message> messages;
    int awaiting = None;
    bool isFinalized = false;
};

} // namespace AppFlow
