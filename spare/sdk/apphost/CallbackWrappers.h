#pragma once

#include "engine/app/Log.h"
#include "engine/content/JsonFields.h"
#include "spare/sdk/native/FeskAndroidJava.h"

#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <utility>

/// Callbacks for libraries in C, which know no more of them than two pointers, and for Java. Whoever connects the
/// phone's library to the game hands it these.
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

/// Is kept from the moment a library has it, until it has been called or disposed of. The library gets a number in
/// place of a pointer, so whoever calls too late reaches nobody.
class CallbackWrapper : public std::enable_shared_from_this<CallbackWrapper> {
public:
    virtual ~CallbackWrapper() = default;

    void Dispose() {
        std::shared_ptr<CallbackWrapper> kept; // longer than the lock
        const std::lock_guard guard(mutex);
        if (const auto own = living.find(std::exchange(handle, 0)); own != living.end()) {
            kept = own->second;
            living.erase(own);
        }
    }

protected:
    explicit CallbackWrapper(CallbackWrapperOptions options)
        : isTransient(options == CallbackWrapperOptions::Transient) {}

    /// The same each time.
    void* ToIntPtr() {
        const std::lock_guard guard(mutex);
        if (!handle) living[handle = ++lastHandle] = shared_from_this();
        return reinterpret_cast<void*>(handle);
    }
    /// None of another kind, which has been called by mistake and ends with that.
    template <class T>
    static std::shared_ptr<T> FromIntPtr(void* ptr) {
        std::shared_ptr<CallbackWrapper> wrapper; // longer than the lock
        const std::lock_guard guard(mutex);
        const auto found = living.find(reinterpret_cast<std::uintptr_t>(ptr));
        if (found == living.end()) return nullptr;
        wrapper = found->second;
        auto result = std::dynamic_pointer_cast<T>(wrapper);
        if (wrapper->isTransient || !result) {
            wrapper->handle = 0;
            living.erase(found);
        }
        return result;
    }

private:
    static inline std::mutex mutex;
    static inline std::map<std::uintptr_t, std::shared_ptr<CallbackWrapper>> living;
    static inline std::uintptr_t lastHandle = 0;

    const bool isTransient;
    std::uintptr_t handle = 0; // none
};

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

/// Reads a record for the callback. What is none is in the log, and nobody is called.
template <class T>
void CallWithJson(const std::function<void(const T&)>& callback, std::string_view text) {
    if (!callback) return;
    T value{};
    if (const auto read = Engine::FromJsonText(text, value); !read) return Engine::Log::Error(read.GetError().ToText());
    callback(value);
}

/// For a text that holds a record.
template <class T>
std::shared_ptr<StringCallbackWrapper>
MakeJsonCallbackWrapper(std::function<void(const T&)> callback,
                        CallbackWrapperOptions options = CallbackWrapperOptions::Default) {
    return StringCallbackWrapper::Make(
        [callback = std::move(callback)](const char* text) { CallWithJson(callback, text ? text : ""); }, options);
}

/// To hand to Java, which calls `onComplete(value)` on it, as often as it likes and on any thread.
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
