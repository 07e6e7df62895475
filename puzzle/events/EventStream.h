#pragma once

#include "base/Function.h"

#include <algorithm>
#include <iterator>
#include <utility>
#include <vector>

namespace Puzzle {

/// Queue of events that are handled at the next call of `Process`. Events that are put in meanwhile wait for the call
/// after that.
template <class T>
class EventStream {
public:
    using Handler = std::function<void(const T&)>;

    explicit EventStream(Handler handler) : handler(std::move(handler)) {}

    void Put(T event) { waiting.push_back(std::move(event)); }

    /// An exception of the handler reaches the caller. The remaining events come first at the next call.
    void Process() {
        if (waiting.empty()) return;
        std::vector<T> batch;
        batch.swap(waiting);
        waiting.swap(spare);
        auto next = batch.begin();
        try {
            while (next != batch.end()) handler(*next++);
        } catch (...) {
            waiting.insert(waiting.begin(), std::make_move_iterator(next), std::make_move_iterator(batch.end()));
            throw;
        }
        batch.clear();
        spare = std::move(batch);
    }

protected:
    std::vector<T> waiting;

private:
    std::vector<T> spare; // empty; reuses the memory of the last batch
    Handler handler;
};

/// EventStream that ignores events which are waiting already.
template <class T>
class DistinctEventStream : public EventStream<T> {
public:
    using EventStream<T>::EventStream;

    void Put(T event) {
        if (std::find(this->waiting.begin(), this->waiting.end(), event) == this->waiting.end())
            EventStream<T>::Put(std::move(event));
    }
};

/// Queue of functions that run at the next call of `Process`.
class ActionStream : public EventStream<std::function<void()>> {
public:
    ActionStream() : EventStream([](const auto& action) { action(); }) {}
};

} // namespace Puzzle
