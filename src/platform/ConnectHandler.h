#pragma once

#include "platform/FailSafe.h"

#include <QObject>

#include <functional>
#include <tuple>
#include <type_traits>

namespace Handlers {
/// Tells an error that reached an event handler: the log gets it always, the user
/// when there is one.
void ReportEscaped(const std::exception &error);

/// Runs the work; what it throws is reported and goes no further.
template <class Work> void Guard(Work &&work)
{
    try {
        std::forward<Work>(work)();
    } catch (const std::exception &error) {
        ReportEscaped(error);
    }
}

/// What a signal calls: a member function together with its object.
template <class Receiver, class Handler> auto Bound(Receiver *receiver, Handler handler)
{
    if constexpr (std::is_member_function_pointer_v<Handler>)
        return std::bind_front(handler, receiver);
    else
        return handler;
}

/// Calls with as many of the arguments, from the first on, as the handler takes.
template <std::size_t Count, class Handler, class... Arguments>
void CallWithLeading(Handler &handler, std::tuple<Arguments...> &arguments)
{
    const auto call = [&]<std::size_t... Index>(std::index_sequence<Index...>)
    {
        if constexpr (std::is_invocable_v<Handler &,
                                          std::tuple_element_t<Index, std::tuple<Arguments...>>...>)
            handler(std::get<Index>(std::move(arguments))...);
        else
            CallWithLeading<Count - 1>(handler, arguments);
    };
    call(std::make_index_sequence<Count>());
}
} // namespace Handlers

/// Connects a signal to a handler that may throw: nothing escapes into the event loop.
/// The handler may take fewer arguments than the signal has.
template <class Sender, class SignalClass, class... SignalArguments, class Receiver, class Handler>
QMetaObject::Connection ConnectHandler(Sender *sender, void (SignalClass::*signal)(SignalArguments...),
                                       Receiver *receiver, Handler handler,
                                       Qt::ConnectionType type = Qt::AutoConnection)
{
    return QObject::connect(
        sender, signal, receiver,
        [call = Handlers::Bound(receiver, handler)](SignalArguments... arguments) mutable {
            std::tuple<SignalArguments...> all(std::forward<SignalArguments>(arguments)...);
            Handlers::Guard([&] { Handlers::CallWithLeading<sizeof...(SignalArguments)>(call, all); });
        },
        type);
}
