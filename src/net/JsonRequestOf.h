#pragma once

#include "base/Clone.h"
#include "base/Void.h"
#include "json/JsonMain.h"

namespace vantrel {

/// A request with the record that it sends. It copies the record, because the caller may change the original later.
/// `Base` is constructed with the server's method or the URL, and sends the member `Json`.
template <class T, class Base>
class JsonRequestOf : public Base {
public:
    JsonRequestOf(const String& method, const Held<T>& dto) : Base(method), Dto(Clone(dto)) {
        this->Json = JsonMain::ToJsonStr(Dto);
    }

    const Held<T> Dto;
};
template <class Base>
class JsonRequestOf<Void, Base> : public Base {
public:
    using Base::Base;
};

}
