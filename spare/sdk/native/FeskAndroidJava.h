#pragma once

#include "base/Text.h"
#include "base/TypeName.h"
#include "engine/app/Application.h"
#include "sdk/time/ThreadDispatcher.h"

#include <optional>
#include <stdexcept>
#include <tuple>
#include <variant>

// Calls the Java library of an Android phone, and wraps callbacks for it. For code that connects this library; the
// game uses the engine and FeskActivity instead.
namespace Modules::General {

class FeskAndroidCallback;

/// Argument or result of a Java call. std::monostate is null.
using JavaValue = std::variant<std::monostate, bool, std::int32_t, std::int64_t, std::string, std::vector<std::string>,
                               std::shared_ptr<const FeskAndroidCallback>>;
using JavaArguments = std::vector<JavaValue>;

/// Returns the default value for null. Throws if the value is of another type.
template <class T>
T ValueOf(const JavaValue& value) {
    return value.index() == 0 ? T() : std::get<T>(value);
}

/// Calls static methods of Java. By default, where there is no Java, it does nothing and returns null.
struct AndroidJava {
    std::function<JavaValue(const std::string& className, const std::string& methodName, const JavaArguments&)>
        callStatic = [](auto&...) { return JavaValue(); };
};

/// Access to the Java class that has the same name as T.
template <class T>
class FeskAndroidJavaSingletone {
public:
    /// Sets a different class name and, if it differs from that, package name. Must be called before the first use of
    /// Instance().
    static void RegisterClassName(const std::string& classNameToSet, std::optional<std::string> packageNameToSet = {}) {
        className = classNameToSet;
        packageName = std::move(packageNameToSet).value_or(classNameToSet);
    }
    /// Returns the full name of the Java class.
    static const std::string& Instance() {
        static const std::string instance = Base::Format("com.fesklibset.{0}.{1}", packageName, className);
        return instance;
    }
    /// Thread-safe. Throws exceptions of Java, and if the result is not a TReturnType.
    template <class TReturnType = JavaValue>
    static TReturnType CallStatic(const std::string& methodName, const JavaArguments& args = {}) {
        JavaValue result;
        ThreadDispatcher::CheckThreadAttach(
            [&] { result = Engine::App().The<AndroidJava>().callStatic(Instance(), methodName, args); });
        if constexpr (std::is_same_v<TReturnType, JavaValue>)
            return result;
        else
            return ValueOf<TReturnType>(result);
    }

private:
    static std::string UsualPackage() {
        if constexpr (requires { T::PackageName; })
            return T::PackageName;
        else
            return std::string(Base::TypeName<T>());
    }
    static inline std::string className{Base::TypeName<T>()}, packageName = UsualPackage();
};

/// A callback of the game, passed to Java as an object that implements an interface.
class FeskAndroidCallback {
public:
    static constexpr const char* FESKLIBSET_INTERFACE_CALLBACK = "com.fesklibset.FeskActivity.IFeskLibSetCallback";
    using Callback = std::function<void(const JavaArguments&)>;

    FeskAndroidCallback(Callback callback, float time, std::string interfaceName)
        : interfaceName(std::move(interfaceName)), callback(std::move(callback)), time(time) {}

    /// Called by Java, on any thread, for any method of the interface. Throws if the arguments do not fit the callback.
    void OnCallback(const JavaArguments& args) const;

    const std::string interfaceName;

private:
    const Callback callback;
    const float time; // delay in seconds; negative = called at once, on Java's thread
};

class FeskAndroidJavaCallback {
    using Text = std::string;
    using Int = std::int32_t;
    template <class Callback, class... Signatures>
    static constexpr bool isOneOf = (std::is_same_v<Callback, Signatures> || ...);
    /// The Java interface has a method for each of these signatures.
    template <class Callback>
    static constexpr bool hasMethod =
        isOneOf<Callback, void(), void(Text), void(Text, bool), void(Text, Int), void(Text, Text),
                void(Text, Text, bool, bool), void(bool), void(Int), void(Text, Text, Text, Int), void(Text, Text, Int),
                void(Text, Text, Int, Int), void(Int, bool), void(std::vector<Text>), void(Int, Text, Text),
                void(Int, Text), void(Int, Int, Text), void(Int, Int, Text, Text), void(Int, Int, Int, Text),
                void(Int, Int, Int, Text, Text)>;

    template <class... Arguments>
    static FeskAndroidCallback::Callback UnpackArguments(std::function<void(Arguments...)> callback) {
        static_assert(hasMethod<void(std::decay_t<Arguments>...)>, "Java cannot call this");
        if (!callback) return nullptr;
        return [callback = std::move(callback)](const JavaArguments& args) {
            if (args.size() != sizeof...(Arguments)) throw std::invalid_argument("Java has other arguments");
            [[maybe_unused]] auto next = args.begin();
            std::apply(callback, std::tuple<std::decay_t<Arguments>...>{ValueOf<std::decay_t<Arguments>>(*next++)...});
        };
    }

public:
    /// Wraps a callback as an argument for CallStatic(). If `time` is negative, the callback runs at once, on the
    /// thread on which Java calls. Else it runs on the main thread, `time` seconds of real time later, unless the scene
    /// ends before.
    template <class Callback>
    static JavaValue ProxyCallback(Callback callback, float time,
                                   std::string interfaceName = FeskAndroidCallback::FESKLIBSET_INTERFACE_CALLBACK) {
        return std::make_shared<const FeskAndroidCallback>(UnpackArguments(std::function(std::move(callback))), time,
                                                           std::move(interfaceName));
    }
};

} // namespace Modules::General
