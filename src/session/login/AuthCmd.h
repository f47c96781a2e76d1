#pragma once

#include "net/CmdRecords.h"
#include "net/JsonRequestOf.h"
#include "session/login/OrvandiService.h"

namespace vantrel {

/// A request to the authentication service of the selected login server.
class AuthRequest : public OrvandiServiceRequest {
public:
    explicit AuthRequest(const String& method);
};

/// A request to the bundle service, which knows the content files (bundles) of each version of the game. Each login
/// server has its own bundle service.
class BundleServiceRequest : public OrvandiServiceRequest {
public:
    explicit BundleServiceRequest(const String& method);
};

template <class Self, class TIn, class TOut, class Request>
using PlainServiceCmd = CmdRecords<
    TIn, TOut, JsonRequestOf<TIn, Request>,
    OrvandiServiceCmdOf<Self, JsonRequestOf<TIn, Request>, JsonResponseOf<TOut, OrvandiServiceResponse>>>;

/// A command to the authentication service that doesn't change the device's accounts. The comment of `GameCmd` has an
/// example of a subclass.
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
