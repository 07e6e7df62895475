#pragma once

#include "base/Function.h"

#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <utility>

namespace Modules::Vorrel {

/// A function that native code can call back through a pair of plain pointers, on whatever thread it likes. It can be
/// called for as long as this object lives; later calls do nothing.
template <class... Value>
class NativeCallback {
public:
    using Function = std::function<void(Value...)>;
    struct Record {
        void* ptr;
        void (*callback)(void* ptr, Value... value);
    };

    explicit NativeCallback(Function function) : ptr(Add(std::move(function), false)) {}
    NativeCallback(const NativeCallback&) = delete;
    ~NativeCallback() { Take(ptr, true); }

    Record GetCallback() const { return {ptr, &Invoke}; }

    /// For a single call, with nobody to keep the function.
    static Record Once(Function function) { return {Add(std::move(function), true), &Invoke}; }

private:
    struct Entry {
        std::shared_ptr<const Function> function;
        bool isTransient;
    };
    // Native code gets a number instead of an address, so that a late call finds nothing rather than something else.
    static inline std::mutex mutex;
    static inline std::map<std::uintptr_t, Entry> entries;
    static inline std::uintptr_t last = 0;

    static void* Add(Function function, bool isTransient) {
        const std::scoped_lock lock(mutex);
        entries[++last] = {std::make_shared<const Function>(std::move(function)), isTransient};
        return reinterpret_cast<void*>(last);
    }
    static std::shared_ptr<const Function> Take(void* ptr, bool forGood) {
        const std::scoped_lock lock(mutex);
        const auto found = entries.find(reinterpret_cast<std::uintptr_t>(ptr));
        if (found == entries.end()) return nullptr;
        auto function = found->second.function;
        if (forGood || found->second.isTransient) entries.erase(found);
        return function;
    }
    static void Invoke(void* ptr, Value... value) {
        if (const auto function = Take(ptr, false); function && *function) (*function)(value...);
    }

    void* const ptr;
};

using BooleanCallback = NativeCallback<bool>;
using Int32Callback = NativeCallback<std::int32_t>;
using StringCallback = NativeCallback<const char*>;
using VoidCallback = NativeCallback<>;

} // namespace Modules::Vorrel
