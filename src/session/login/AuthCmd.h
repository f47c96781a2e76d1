#pragma once

#include "net/CmdRecords.h"
#include "net/JsonRequestOf.h"
#include "session/login/OrvandiService.h"

namespace vantrel {

/// To the authentication service of the selected login server.
class AuthRequest : public OrvandiServiceRequest {
public:
    explicit AuthRequest(const String& method);
};

/// To its bundle service.
class BundleServiceRequest : public OrvandiServiceRequest {
public:
    explicit BundleServiceRequest(const String& method);
};

template <class Self, class TIn, class TOut, class Request>
using PlainServiceCmd = CmdRecords<
    TIn, TOut, JsonRequestOf<TIn, Request>,
    OrvandiServiceCmdOf<Self, JsonRequestOf<TIn, Request>, JsonResponseOf<TOut, OrvandiServiceResponse>>>;

/// A command to the authentication service that has no part in the device's accounts; see `GameCmd` for the rest.
template <class Self, class TIn, class TOut>
class AuthCmd : public PlainServiceCmd<Self, TIn, TOut, AuthRequest> {
protected:
    using AuthCmd::CmdRecords::CmdRecords;
};

template <class Self, class TIn, class TOut>
class BundleServiceCmd : public PlainServiceCmd<Self, TIn, TOut, BundleServiceRequest> {
protected:
    using BundleServiceCmd::CmdRecords::CmdRecords;
};

}
