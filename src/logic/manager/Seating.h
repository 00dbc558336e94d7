#pragma once

#include "base/Owner.h"
#include "framework/protocol/Messages.h"

namespace tilvora {

class LogicManager;

/// A place at the table: a seat, then the next game there. Also what the server tells of others who take theirs.
class Seating : public Owner {
public:
    explicit Seating(LogicManager& logic) : _logic(logic) {}

    /// Another room: what was asked for or refused in the one before does not count.
    void begin();

    /// The player has asked for the next game: by entering the room, or by a press since the last one. Without that
    /// they neither sit down nor join by themselves, since it costs coins.
    bool isGameWanted = false;

    /// Takes the lowest free seat. At a full table the player reads so, and watches until a seat becomes free.
    void takeFreeSeat();
    /// Takes that seat, unless the server has refused too many in this room.
    void takeSeat(int seat);
    void joinTable(int seat);
    void handleSeatRefused(const ServerMessage& reply);
    void handleJoinTable(const ServerMessage& reply);
    /// Somebody sits there now.
    void seatPlayer(const ServerMessage& reply, int seat);

    enum class View { MayBeMissing, HasCome };  // the table's state: before it there is no game to join
    void joinGame(View view = View::MayBeMissing);
    void handleJoinGame(const ServerMessage& reply);
    void handleGameRefused(const ServerMessage& reply);
    /// The countdown is over, but too few want to play.
    void handleNoStart();
    /// A game is about to start, if the message says so.
    void handlePrepareGame(const ServerMessage& reply);

    /// A seat or the next game was asked for, and has not been given.
    bool isPlaceAwaited = false;
    /// The server has just spoken of this table, or will about the player's wish.
    void onNews();
    /// Seconds since that news, or since the end of a countdown: a game may have run unseen for that long. Below 0 the
    /// countdown still runs. Time in which the device slept counts as well.
    double silence() const;
    /// The next game begins in so many seconds, in which its price is asked for again. Without a countdown that is 0:
    /// it may begin at any time.
    void expectStart(int seconds);
    /// The next game may have begun unseen, and has been paid then: this connection has yet to bring the table's state,
    /// or a start is overdue.
    bool mayHaveBegun() const;

private:
    void awaitPlace();
    void onNoPlace();
    void onNoMoney();
    void lookAgain();

    LogicManager& _logic;
    int _refusedSeats = 0;          // in this room
    double _gameRefusedAt = -1000;  // the last time
    int64_t _newsAt = 0, _startAt = 0;
};

}  // namespace tilvora
