#pragma once

#include <chrono>
#include <string>
#include <vector>

namespace AppFlow {

/// What happened in a run, and when: to find out what makes a start slow.
class AppFlowGraphDiagnostics {
public:
    /// Kinds of messages; they can be combined.
    enum AwaitingLogs {
        None = 0,
        FlowMessages = 1,
        StageStarting = 2,
        StageSyncComplete = 4,
        StageAsyncComplete = 8,
        OtherComments = 16,
        All = 65535,
    };

    /// Seconds since the flow has begun.
    double Elapsed() const;

    void Add(AwaitingLogs kind, std::string item, std::string text);
    /// What an item has to say of itself.
    void AddComment(std::string item, const std::string& comment) {
        Add(OtherComments, std::move(item), "Comment: " + comment);
    }
    /// What a flow within this one has done. Its times count from its own start.
    void MergeDiagnostics(const AppFlowGraphDiagnostics& nested);

    /// Writes those of these kinds to the log. Finalized, it keeps nothing, and what still comes is written at once.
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
