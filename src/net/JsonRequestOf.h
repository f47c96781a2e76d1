#pragma once

#include "base/Clone.h"
#include "base/Void.h"
#include "json/JsonMain.h"

namespace vantrel {

/// A request that sends a record as JSON. It copies the record, because the caller may change the original later.
///
/// `Base` is a request class such as `GameRequest`. It needs a constructor with one text, which is the server's method
/// or the URL. It must send the text in its member `Json`.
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
