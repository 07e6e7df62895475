#pragma once

#include "engine/app/Log.h"
#include "engine/content/JsonFields.h"
#include "spare/sdk/native/FeskAndroidJava.h"

#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <utility>

// Wrappers that let libraries in C, and Java, call a std::function. A C library gets only two plain pointers. They are
// for code that connects the native library of the phone to the game.
namespace Modules::Vorrel::InteropServices {

/// Transient callbacks can be called once, and are released then.
enum class CallbackWrapperOptions { None = 0, Transient = 1, Default = 1 };

/// Pair of pointers for a C library, which calls `callback(ptr, value)` on any thread.
template <class... Value>
struct NativeCallback {
    void* ptr = nullptr;
    void (*callback)(void* ptr, Value... value) = nullptr;

    /// Wraps a function that needs no object.
    static NativeCallback ForStaticMethod(void (*staticMethod)(void*, Value...)) { return {nullptr, staticMethod}; }
};
using BooleanCallback = NativeCallback<bool>;
using Int32Callback = NativeCallback<std::int32_t>;
using StringCallback = NativeCallback<const char*>;
using VoidCallback = NativeCallback<>;

/// Stays alive from the moment a library gets its pointers until it is disposed of or, if it is transient, called. The
/// library gets a number in place of a pointer to the wrapper, so late calls do no harm.
class CallbackWrapper : public std::enable_shared_from_this<CallbackWrapper> {
public:
    virtual ~CallbackWrapper() = default;

    void Dispose() {
        std::shared_ptr<CallbackWrapper> kept; // released after the mutex
        const std::lock_guard guard(mutex);
        if (const auto found = activeWrappers.find(std::exchange(handle, 0)); found != activeWrappers.end()) {
            kept = found->second;
            activeWrappers.erase(found);
        }
    }

protected:
    explicit CallbackWrapper(CallbackWrapperOptions options)
        : isTransient(options == CallbackWrapperOptions::Transient) {}

    /// Returns the number of this wrapper. It stays the same until the wrapper is released.
    void* ToIntPtr() {
        const std::lock_guard guard(mutex);
        if (!handle) {
            handle = ++lastHandle;
            activeWrappers[handle] = shared_from_this();
        }
        return reinterpret_cast<void*>(handle);
    }
    /// Returns null if the number is unknown, or belongs to a wrapper of another type. The latter is released, too.
    template <class T>
    static std::shared_ptr<T> FromIntPtr(void* ptr) {
        std::shared_ptr<CallbackWrapper> wrapper; // released after the mutex
        const std::lock_guard guard(mutex);
        const auto found = activeWrappers.find(reinterpret_cast<std::uintptr_t>(ptr));
        if (found == activeWrappers.end()) return nullptr;
        wrapper = found->second;
        auto result = std::dynamic_pointer_cast<T>(wrapper);
        if (wrapper->isTransient || !result) {
            wrapper->handle = 0;
            activeWrappers.erase(found);
        }
        return result;
    }

private:
    static inline std::mutex mutex;
    static inline std::map<std::uintptr_t, std::shared_ptr<CallbackWrapper>> activeWrappers;
    static inline std::uintptr_t lastHandle = 0;

    const bool isTransient;
    std::uintptr_t handle = 0; // 0 = no library has it
};

/// Wraps a std::function for a library in C.
template <class... Value>
class CallbackWrapperOf final : public CallbackWrapper {
public:
    using Callback = std::function<void(Value...)>;

    static std::shared_ptr<CallbackWrapperOf> Make(Callback callback,
                                                   CallbackWrapperOptions options = CallbackWrapperOptions::Default) {
        return std::shared_ptr<CallbackWrapperOf>(new CallbackWrapperOf(std::move(callback), options));
    }
    NativeCallback<Value...> GetCallback() { return {ToIntPtr(), &Invoke}; }

private:
    CallbackWrapperOf(Callback callback, CallbackWrapperOptions options)
        : CallbackWrapper(options), callback(std::move(callback)) {}

    static void Invoke(void* ptr, Value... value) {
        const auto wrapper = FromIntPtr<CallbackWrapperOf>(ptr);
        if (wrapper && wrapper->callback) wrapper->callback(value...);
    }

    const Callback callback;
};
using BooleanCallbackWrapper = CallbackWrapperOf<bool>;
using Int32CallbackWrapper = CallbackWrapperOf<std::int32_t>;
using StringCallbackWrapper = CallbackWrapperOf<const char*>;
using VoidCallbackWrapper = CallbackWrapperOf<>;

/// Reads JSON into a T and passes it to the callback. If that fails, an error is logged and the callback is not called.
template <class T>
void CallWithJson(const std::function<void(const T&)>& callback, std::string_view text) {
    if (!callback) return;
    T value{};
    if (const auto parsed = Engine::FromJsonText(text, value); !parsed)
        return Engine::Log::Error(parsed.GetError().ToText());
    callback(value);
}

/// Wraps a callback that takes a T, for a library that passes JSON.
template <class T>
std::shared_ptr<StringCallbackWrapper>
MakeJsonCallbackWrapper(std::function<void(const T&)> callback,
                        CallbackWrapperOptions options = CallbackWrapperOptions::Default) {
    return StringCallbackWrapper::Make(
        [callback = std::move(callback)](const char* text) { CallWithJson(callback, text ? text : ""); }, options);
}

// Wraps a callback for Java, which calls `onComplete(value)` on it, any number of times and on any thread.
namespace AndroidJni {

template <class... Value>
constexpr const char* CallbackInterface = nullptr;
template <>
inline constexpr const char* CallbackInterface<bool> = "org.vorrel.foundation.callbacks.EngineBooleanCallback";
template <>
inline constexpr const char* CallbackInterface<std::int32_t> = "org.vorrel.foundation.callbacks.EngineInt32Callback";
template <>
inline constexpr const char* CallbackInterface<std::string> = "org.vorrel.foundation.callbacks.EngineStringCallback";
template <>
inline constexpr const char* CallbackInterface<> = "org.vorrel.foundation.callbacks.EngineVoidCallback";

template <class... Value>
General::JavaValue MakeCallbackWrapper(std::type_identity_t<std::function<void(Value...)>> callback,
                                       const char* interfaceName = CallbackInterface<Value...>) {
    return General::FeskAndroidJavaCallback::ProxyCallback(std::move(callback), -1, interfaceName);
}

template <class T>
General::JavaValue MakeJsonCallbackWrapper(std::function<void(const T&)> callback) {
    return MakeCallbackWrapper<std::string>(
        [callback = std::move(callback)](const std::string& text) { CallWithJson(callback, text); },
        "org.vorrel.foundation.callbacks.EngineJsonCallback");
}

} // namespace AndroidJni

} // namespace Modules::Vorrel::InteropServices
