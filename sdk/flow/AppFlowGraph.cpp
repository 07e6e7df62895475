/*
 * Runs a graph of items, starting them as the outputs that lead to them are completed. Start()
 * builds a TicketsController, which makes a ticket for each item with content, links it to its
 * senders and queues the first ones. Running a ticket starts its item or step with a callback,
 * which leads to Complete(); that marks the output and queues the receivers. The callbacks share
 * ownership of the run, so it lives as long as one of them is kept. The graph and the steps are
 * only referenced and must outlive it.
 */
#include "sdk/flow/AppFlowGraph.h"

#include "base/Text.h"
#include "engine/app/Log.h"

#include <algorithm>
#include <deque>
#include <set>
#include <stdexcept>

namespace AppFlow {

using enum AppFlowGraph::WorkingFlow;
using Diagnostics = AppFlowGraphDiagnostics;

/// One run of a flow. Exists until no item can call back any more.
class TicketsController : public std::enable_shared_from_this<TicketsController> {
public:
    // Checks the graph while building the tickets, so that an unknown step or a connection to a
    // missing item throws before any item has started.
    TicketsController(const AppFlowGraph& graph, const Steps& steps, AppFlowGraph::OnFinished onFinished,
                      std::any contentObject)
        : steps(steps), onFinished(std::move(onFinished)), contentObject(std::move(contentObject)) {
        std::set<int> empty; // items without content: they do nothing, and nothing follows them
        for (const ItemView& view : graph.ItemViews) {
            const bool isEmpty = !view.GraphItem && view.Step.empty();
            if (!isEmpty && !view.GraphItem && !steps.contains(view.Step))
                throw std::invalid_argument("A flow has a step that the program doesn't know: " + view.Step);
            if (isEmpty ? !empty.insert(view.ID).second : tickets.contains(view.ID))
                throw std::invalid_argument(Base::Format("A flow has two items with the number {0}", view.ID));
            if (isEmpty) continue;
            // The ticket keeps a reference to this state while more are added, so the elements of
            // RunState must not move.
            ItemState& state = (*states)[view.ID];
            state.outputsCount = view.OutPointTexts(steps).size();
            state.type = view.OutputType();
            tickets.try_emplace(view.ID, &view, state);
        }
        // A second pass, because an item may lead to one that comes later in the list. Senders are
        // pointers into `tickets`, so nothing may be added to it from here on.
        for (auto& [id, ticket] : tickets)
            for (auto& [output, receivers] : ticket.view->Outputs)
                for (const int receiver : receivers)
                    if (!empty.contains(receiver)) At(receiver).senders.emplace_back(&ticket, output);
    }

    // Separate from the constructor, because shared_from_this() in RunTicket() needs a shared_ptr
    // that already owns the run.
    void Begin() {
        diagnostics.Add(Diagnostics::FlowMessages, "", "message: FLOW STARTS");
        // An item with a label is not started here even if nothing leads to it; it waits until an
        // item with the same label is reached.
        for (auto& [id, ticket] : tickets)
            if (ticket.senders.empty() && Label(ticket).empty()) queue.push_back(&ticket);
        TryToRunTickets();
    }
    std::shared_ptr<const RunState> States() const { return states; }

private:
    using ItemView = AppFlowGraph::ItemView;

    /// Item of the graph in this run.
    struct Ticket {
        Ticket(const ItemView* view, ItemState& state) : view(view), state(state) {}

        const ItemView* view;
        ItemState& state;
        std::vector<std::pair<const Ticket*, std::string>> senders; // what leads here, each with its output
        bool isSyncOver = false;
        double startTime = 0;
    };

    Ticket& At(int id) {
        if (const auto found = tickets.find(id); found != tickets.end()) return found->second;
        throw std::invalid_argument(Base::Format("A flow leads to {0}, which is not there", id));
    }
    static std::string Label(const Ticket& ticket) {
        return ticket.view->GraphItem ? ticket.view->GraphItem->Label() : "";
    }

    void TryToRunTickets() {
        while (!queue.empty()) { // items that end at once add others to the queue
            Ticket& ticket = *queue.front();
            queue.pop_front();
            // An item can be queued more than once, for example when two senders complete;
            // IsWaiting lets it run only the first time. One that is not available yet is dropped
            // here and queued again when another sender completes.
            if (ticket.state.IsWaiting && IsAvailable(ticket)) RunTicket(ticket);
        }
    }

    static bool IsAvailable(const Ticket& ticket) {
        const auto isDone = [](auto& sender) { return sender.first->state.IsCompleted(sender.second); };
        const auto* item = ticket.view->GraphItem.get();
        // An Or item needs one completed sender, the others need all. all_of is true for an empty
        // list, which lets such items through when they have no senders.
        return item && item->InputOperation() == AppFlowGraphItem::OperationOfInput::Or
                   ? std::ranges::any_of(ticket.senders, isDone)
                   : std::ranges::all_of(ticket.senders, isDone);
    }

    void RunTicket(Ticket& ticket) {
        // Cleared before the start, since an item that completes at once leads back into
        // TryToRunTickets() before Start() returns.
        ticket.state.IsWaiting = false;
        const ItemView& view = *ticket.view;
        Engine::Log::Message("RunTicket " + view.TicketLogName());
        // A bypassed item completes its outputs without being started; if its type is One, only
        // the first of them.
        if (view.Working == Bypass)
            for (const std::string& output : view.OutPointTexts(steps)) {
                Complete(ticket, output);
                if (view.OutputType() == TypeOfOutput::One) break;
            }
        // In other modes nothing completes, so items that need this one do not start either.
        if (view.Working != On) return;
        Engine::Log::Message("AppFlow. '" + view.TicketLogName() + "' Started");

        diagnostics.Add(Diagnostics::StageStarting, view.TicketLogName(), "STARTS");
        ticket.startTime = diagnostics.Elapsed();
        const Done done = [self = shared_from_this(), &ticket](const std::string& output) {
            self->Complete(ticket, output);
        };
        const Run run{steps, diagnostics, contentObject, view.TicketLogName(), ticket.state};
        if (view.GraphItem)
            view.GraphItem->Start(run, done);
        else
            steps.find(view.Step)->second.Start(run, done);
        EndSyncPart(ticket);
    }

    /// Logs the end of the synchronous part: when Start() returns, or at the first completed output, whichever is
    /// earlier.
    void EndSyncPart(Ticket& ticket) {
        // RunTicket() and Complete() both call this; the exchange lets only the first call log.
        if (ticket.view->Working != On || std::exchange(ticket.isSyncOver, true)) return;
        LogDuration(ticket, Diagnostics::StageSyncComplete, "SYNCPART complete");
    }

    void Complete(Ticket& ticket, const std::string& output) {
        const ItemView& view = *ticket.view;
        EndSyncPart(ticket);
        if (!ticket.state.completed.insert(output).second)
            return Engine::Log::Error("GraphItem " + view.TicketLogName() + " has been completed twice" +
                                      (output == "Out" ? "" : " on pin " + output));
        if (ticket.state.WorkedOut()) ticket.state.Progress = 1;
        if (view.Working == On) {
            LogDuration(ticket, Diagnostics::StageAsyncComplete, "ASYNC (" + output + ") COMPLETE ");
            Engine::Log::Message(
                Base::Format(output == "Out" ? "AppFlow. '{0}' Finished" : "AppFlow. '{0}' Pin={1} Finished",
                             view.TicketLogName(), output));
        }
        // Reaching the end does not stop the run: receivers are still queued, and other items can
        // still complete.
        if (view.GraphItem && view.GraphItem->SchemeFinalizator()) {
            diagnostics.Add(Diagnostics::FlowMessages, "", "message: FLOW ENDS");
            if (onFinished) onFinished(diagnostics);
        }
        const auto receivers = view.Outputs.find(output);
        if (receivers == view.Outputs.end()) return;
        for (const int id : receivers->second) {
            if (!tickets.contains(id)) continue; // it is an item without content
            Ticket& receiver = At(id);
            const std::string label = Label(receiver);
            // A label joins items: if the receiver's label is "A", all items labelled "A" are
            // queued, whether or not this output is connected to them.
            if (label.empty())
                queue.push_back(&receiver);
            else
                for (auto& [otherId, other] : tickets)
                    if (Label(other) == label) queue.push_back(&other);
        }
        // When Complete() is called from within Start(), this runs the followers before that
        // Start() returns.
        TryToRunTickets();
    }

    void LogDuration(const Ticket& ticket, Diagnostics::AwaitingLogs kind, const std::string& what) {
        diagnostics.Add(kind, ticket.view->TicketLogName(),
                        Base::Format("{0} in {1:F3} sec", what, diagnostics.Elapsed() - ticket.startTime));
    }

    const Steps& steps;
    const AppFlowGraph::OnFinished onFinished;
    const std::any contentObject;
    const std::shared_ptr<RunState> states = std::make_shared<RunState>(); // callers may keep it longer
    Diagnostics diagnostics;
    Base::OrderedMap<std::int32_t, Ticket> tickets;
    std::deque<Ticket*> queue;
};

std::string AppFlowGraph::ItemView::TicketLogName() const {
    // A step "Load" with the number 7 gives "Load #7".
    return Base::Format("{0} #{1}", GraphItem ? std::string(AppFlowGraphItem::Classes().NameOf(*GraphItem)) : Step, ID);
}

OutPoints AppFlowGraph::ItemView::OutPointTexts(const Steps& steps) const {
    if (GraphItem) return GraphItem->OutPointTexts();
    const auto step = steps.find(Step);
    return step == steps.end() ? OutPoints{Out} : step->second.OutPointTexts;
}

void AppFlowGraph::ItemView::Describe(Base::Fields& f) { FIELDS(f, ID, Step, GraphItem, Outputs, Working, WindowRect); }

std::shared_ptr<const RunState> AppFlowGraph::Start(const Steps& steps, OnFinished onFinished,
                                                    std::any contentObject) const {
    // After the return the run is held only by callbacks that items have kept; the returned state
    // stays valid without it.
    const auto run = std::make_shared<TicketsController>(*this, steps, std::move(onFinished), std::move(contentObject));
    run->Begin();
    return run->States();
}

} // namespace AppFlow
