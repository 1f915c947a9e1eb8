#pragma once

#include "platform/Localisation.h"

#include <QString>

class EngineClass;

/// Forms of pages, turned into request templates: the form's target, "?" and its
/// fields. A marker says which form is meant; without one it is the first with a target.
namespace MissionModule {

struct FormTemplate {
    QString Address; ///< empty when no form qualifies
    bool Post = false;
};
/// A search form; the place of the keyword is "^SearchTerm^".
FormTemplate ParseSearchPattern(const QString &page, const QString &baseAddress, const QString &marker,
                                int codePage = Localisation::Utf8);
/// Whether a page's form is sent by POST: a search form, or with
/// GlobalModule::SubmissionSearchType that of a submission site.
bool ParseRequestMethod(const QString &page, const EngineClass &engine, const QString &marker,
                        int searchType);

/// The template of a submission form; while the page's include files are being fetched,
/// the next one's address.
QString ParseSubmitterPattern(const QString &page, EngineClass &engine, const QString &marker);
/// The same for the log-in form. `method` takes the form's METHOD.
QString ParseSubmitterLoginPattern(const QString &page, EngineClass &engine, const QString &marker,
                                   QString &method);
/// "field=value" with the value that the map gives the field.
QString MapSubmitterPattern(const QString &fieldName, const QString &engineName, const QString &map);

/// The text of the next tag that holds the required upper-case text; `text` is cut behind it.
QString ParseTags(QString &text, const QString &opener, const QString &required = {},
                  bool keepLooking = false);
/// An attribute's value in the text of a tag; the name in upper case.
QString ParseAttribute(const QString &tag, const QString &name);

/// The two halves of a template that is sent by POST.
QString GetPostData(const QString &address);
QString GetPostUrl(const QString &address);
/// Makes an address absolute against the job's last request.
QString BuildRelativeURL(const EngineClass &engine, const QString &address);
} // namespace MissionModule
