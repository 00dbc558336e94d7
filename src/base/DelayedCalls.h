#pragma once

#include <cstdint>
#include <memory>
#include <tuple>
#include <vector>

#include "base/Operation.h"
#include "base/Owner.h"

namespace tilvora {

/// Calls for later. Each belongs to whoever made it and to the operation that it will call, so anyone who knows the
/// operation can take it back. Operations that others cancel are public and not overloaded.
class DelayedCalls {
public:
    /// Calls `owner->operation(args...)` once, `seconds` from now. 0 means the next turn of the loop, never inside the
    /// running call. The arguments are copied. Arming twice gives two calls.
    template <class Class, class Member, class... Args>
    void after(double seconds, Class* owner, Member operation, Args&&... args) {
        static_assert(std::is_base_of_v<Owner, Class>, "who waits is an Owner");
        arm(seconds, std::make_unique<Bound<Class, Member, std::decay_t<Args>...>>(owner, operation,
                                                                                   std::forward<Args>(args)...));
    }
    /// Takes back this owner's pending calls of the operation and arms it anew: the usual pattern.
    template <class Class, class Member, class... Args>
    void restart(double seconds, Class* owner, Member operation, Args&&... args) {
        cancel(owner, operation);
        after(seconds, owner, operation, std::forward<Args>(args)...);
    }

    /// Takes back every pending call of the operation, whoever armed it and with whatever arguments.
    template <class Member>
        requires std::is_member_function_pointer_v<Member>
    void cancel(Member operation) {
        const Operation which(operation);
        cancelWhere(nullptr, &which);
    }
    template <class Member>
    void cancel(const Owner* owner, Member operation) {
        const Operation which(operation);
        cancelWhere(owner, &which);
    }
    void cancel(const Owner* owner) { cancelWhere(owner, nullptr); }
    template <class Member>
    bool isArmed(const Owner* owner, Member operation) const {
        return isArmedFor(owner, Operation(operation));
    }

protected:
    DelayedCalls() = default;
    ~DelayedCalls() = default;

    /// The clock of these calls, in seconds.
    virtual double clock() const = 0;
    /// Runs what is due, in order of due time, equal ones in order of arming. What is armed meanwhile waits for the
    /// next run.
    void runDue();
    /// When the next call is due, FOREVER when there is none.
    double nextDue() const;

private:
    struct Call {
        Call(const Owner* itsOwner, const Operation& itsOperation)
            : owner(itsOwner), operation(itsOperation), life(itsOwner->life()) {}
        virtual ~Call() = default;
        virtual void run() = 0;

        const Owner* owner;
        Operation operation;
        std::weak_ptr<const void> life;  // reset when cancelled
    };
    template <class Class, class Member, class... Args>
    struct Bound final : Call {
        template <class... Given>
        Bound(Class* itsObject, Member itsMember, Given&&... given)
            : Call(itsObject, Operation(itsMember)),
              object(itsObject),
              member(itsMember),
              arguments(std::forward<Given>(given)...) {}
        void run() override {
            std::apply([this](auto&... values) { (object->*member)(values...); }, arguments);
        }

        Class* object;
        Member member;
        std::tuple<Args...> arguments;
    };
    struct Pending {
        double due;
        uint64_t number;  // in order of arming
        std::unique_ptr<Call> call;
        bool operator<(const Pending& other) const {  // for a heap whose first is the next due
            return due != other.due ? due > other.due : number > other.number;
        }
    };

    void arm(double seconds, std::unique_ptr<Call> call);
    void cancelWhere(const Owner* owner, const Operation* operation);
    bool isArmedFor(const Owner* owner, const Operation& operation) const;
    void forgetEnded();
    void dropEnded() const;

    mutable std::vector<Pending> _calls;  // a heap
    std::vector<Pending> _due;            // being run, the next one last
    uint64_t _armed = 0;
};

}  // namespace tilvora
