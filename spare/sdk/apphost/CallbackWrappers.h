#pragma once

#include "engine/app/Log.h"
#include "engine/content/JsonFields.h"

#include <memory>

/// Callbacks for libraries in C, which know no more of them than two pointers. Whoever connects the phone's library to
/// the game hands it these; Java's own callbacks belong to that library.
namespace Modules::Vorrel::InteropServices {

/// Transient ones are called once at most, and end with that.
enum class CallbackWrapperOptions { None = 0, Transient = 1, Default = 1 };

/// What such a library gets: it calls `callback(ptr, value)`, on any thread.
template <class... Value>
struct NativeCallback {
    void* ptr = nullptr;
    void (*callback)(void* ptr, Value... value) = nullptr;

    /// For a function that needs no object.
    static NativeCallback ForStaticMethod(void (*staticMethod)(void*, Value...)) { return {nullptr, staticMethod}; }
};
using BooleanCallback = NativeCallback<bool>;
using Int32Callback = NativeCallback<std::int32_t>;
using StringCallback = NativeCallback<const char*>;
using VoidCallback = NativeCallback<>;

/// Keeps itself from the moment a library has it, until it has been called or disposed of.
template <class... Value>
class CallbackWrapper : public std::enable_shared_from_this<CallbackWrapper<Value...>> {
public:
    using Callback = std::function<void(Value...)>;

    static std::shared_ptr<CallbackWrapper> Make(Callback callback,
                                                 CallbackWrapperOptions options = CallbackWrapperOptions::Default) {
        return std::shared_ptr<CallbackWrapper>(new CallbackWrapper(std::move(callback), options));
    }
    /// The same each time.
    NativeCallback<Value...> GetCallback() {
        handle = this->shared_from_this();
        return {this, &Invoke};
    }
    /// A library that still has it must not call it any more.
    void Dispose() { handle.reset(); }

private:
    CallbackWrapper(Callback callback, CallbackWrapperOptions options)
        : callback(std::move(callback)), isTransient(options == CallbackWrapperOptions::Transient) {}

    static void Invoke(void* ptr, Value... value) {
        if (!ptr) return;
        auto& wrapper = *static_cast<CallbackWrapper*>(ptr);
        const auto kept = wrapper.handle;
        if (wrapper.isTransient) wrapper.Dispose();
        if (wrapper.callback) wrapper.callback(value...);
    }

    const Callback callback;
    const bool isTransient;
    std::shared_ptr<CallbackWrapper> handle;
};
using BooleanCallbackWrapper = CallbackWrapper<bool>;
using Int32CallbackWrapper = CallbackWrapper<std::int32_t>;
using StringCallbackWrapper = CallbackWrapper<const char*>;
using VoidCallbackWrapper = CallbackWrapper<>;

/// For a text that holds a record. What is none is in the log, and nobody is called.
template <class T>
std::shared_ptr<StringCallbackWrapper>
MakeJsonCallbackWrapper(std::function<void(const T&)> callback,
                        CallbackWrapperOptions options = CallbackWrapperOptions::Default) {
    return StringCallbackWrapper::Make(
        [callback = std::move(callback)](const char* text) {
            T value{};
            const auto read = Engine::FromJsonText(text ? text : "", value);
            if (!read)
                Engine::Log::Error(read.GetError().ToText());
            else if (callback)
                callback(value);
        },
        options);
}

} // namespace Modules::Vorrel::InteropServices
