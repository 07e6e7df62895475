#pragma once

#include <cstdint>
#include <type_traits>
#include <utility>

namespace Engine {

/// Shared by all references to an object or component; says whether that still exists.
struct Life {
    std::uint32_t holders = 0;
    bool destroyed = false; // references test empty; the memory may still be there
    bool removed = false;   // the memory is freed, or was given to a new life (see BeginNewLife)
};

/// Base of scene objects and components: an id that is unique in this run, and what Ref needs.
class Living {
public:
    Living();
    Living(const Living&) = delete;
    Living& operator=(const Living&) = delete;

    std::int32_t Id() const { return id; }
    bool IsDestroyed() const { return destroyed; }
    /// While a tree is being copied, the copy of this object or component; null at any other time.
    Living* Counterpart() const { return counterpart; }

protected:
    virtual ~Living();

    void MarkDestroyed();
    /// Empties all references, as if this had been destroyed and replaced by a new one.
    void BeginNewLife();

private:
    friend class Hold;
    friend class Copier;
    friend class TemplateLoader;

    std::int32_t id;
    bool destroyed = false;
    Life* life = nullptr;
    Living* counterpart = nullptr;
};

/// Counted reference to a Life; the part of Ref that is the same for all types.
class Hold {
public:
    Hold() = default;
    explicit Hold(const Living* living);
    Hold(const Hold& other) : life(other.life) {
        if (life) ++life->holders;
    }
    Hold(Hold&& other) noexcept : life(std::exchange(other.life, nullptr)) {}
    Hold& operator=(Hold other) noexcept {
        std::swap(life, other.life);
        return *this;
    }
    ~Hold() {
        if (life && --life->holders == 0) Drop();
    }

    bool IsAlive() const { return life && !life->destroyed; }
    void ThrowIfRemoved() const {
        if (!life || life->removed) Throw();
    }

private:
    friend class Living;
    void Drop();
    [[noreturn]] void Throw() const;

    Life* life = nullptr;
};

/// Reference to a scene object or a component, by its class or by an interface of it. It tests empty from the moment
/// the target is destroyed; `->` still reaches the target until it is removed at the end of the frame, and throws from
/// then on.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* target) : target(target), hold(AsLiving(target)) {}
    template <class U>
        requires std::is_convertible_v<U*, T*>
    Ref(const Ref<U>& other) : target(other.target), hold(other.hold) {}

    explicit operator bool() const { return hold.IsAlive(); }
    /// Returns the target, or null if it has been destroyed.
    T* Get() const { return hold.IsAlive() ? target : nullptr; }
    T* operator->() const {
        hold.ThrowIfRemoved();
        return target;
    }
    T& operator*() const { return *operator->(); }

    friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }
    friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }

private:
    template <class>
    friend class Ref;

    static const Living* AsLiving(T* target) {
        if constexpr (std::is_base_of_v<Living, T>)
            return target;
        else
            return dynamic_cast<const Living*>(target);
    }

    T* target = nullptr;
    Hold hold;
};

} // namespace Engine
