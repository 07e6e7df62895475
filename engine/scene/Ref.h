#pragma once

#include <cstdint>
#include <type_traits>
#include <utility>

namespace Engine {

/// Tells whether something that a scene owns is still there. It outlives what it speaks of.
struct Life {
    std::uint32_t holders = 0;
    bool destroyed = false; // as good as gone: references test empty
    bool removed = false;   // its memory is gone, or belongs to somebody else now
};

/// What scene objects and components have in common: an id that no other one has in this run, and a life.
class Living {
public:
    Living();
    Living(const Living&) = delete;
    Living& operator=(const Living&) = delete;

    std::int32_t Id() const { return id; }
    bool IsDestroyed() const { return destroyed; }
    /// Its copy, while the tree that it belongs to is being copied.
    Living* Counterpart() const { return copy; }

protected:
    virtual ~Living();

    void MarkDestroyed();
    /// Empties every reference, as if this had gone and something new stood in its place.
    void BeginNewLife();

private:
    friend class Hold;
    friend class Copier;
    friend class TemplateLoader;

    std::int32_t id;
    bool destroyed = false;
    Life* life = nullptr;
    Living* copy = nullptr;
};

/// A counted hold on a Life; the part of Ref that is the same for all types.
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

/// Refers to a scene object or a component, by its class or by an interface of it. It tests empty from the moment the
/// target is destroyed; `->` still reaches the target until it is removed at the end of the frame, and throws from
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
    /// The target, or none when it is destroyed.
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
