#pragma once

#include <string>
#include <vector>

#include "base/Callback.h"
#include "base/Current.h"
#include "device/Node.h"

namespace tilvora {

/// A question with any number of answers, and "Cancel". One at a time: a second one replaces the first, which hears
/// nothing.
class Dialogs : public Owner, public Current<Dialogs> {
public:
    static constexpr int CANCEL = -1;

    struct Question {
        std::string title;
        std::vector<std::string> options;
        std::string cancel;
        int current = CANCEL;  // the option that holds until another one is chosen
    };
    /// Makes the window of a question; its buttons call `onChosen`. Until there is one, questions are not asked.
    void showWith(NodePtr (*makeWindow)(const Question&)) { _makeWindow = makeWindow; }

    /// `operation(int)` hears which option was chosen, from 0; nothing when it was cancelled.
    template <class Class, class Member>
    void choose(const std::string& title, const std::vector<std::string>& options, const std::string& cancel,
                Class* owner, Member operation, int current = CANCEL) {
        show({title, options, cancel, current}, {owner, operation});
    }
    void close();
    bool isOpen() const { return _window != nullptr; }

    void onChosen(int option);

private:
    void show(const Question& question, Callback<int> chosen);

    NodePtr (*_makeWindow)(const Question&) = nullptr;
    NodePtr _window;
    Callback<int> _chosen;
};

inline Dialogs& dialogs() {
    return Dialogs::current();
}

}  // namespace tilvora
