#include "retouch/commands/Keywords.h"

#include "retouch/commands/CommandTable.h"

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

QString KeywordOf(int command)
{
    for (const CommandRow &row : OwnCommands())
        if (row.id == command)
            return QString::fromLatin1(row.keyword);
    return {};
}

static const CommandRow *rowOf(const QString &keyword)
{
    for (const CommandRow &row : OwnCommands())
        if (!keyword.isEmpty() && keyword == QLatin1String(row.keyword))
            return &row;
    return nullptr;
}

QString ActionNameOf(const QString &keyword)
{
    const CommandRow *row = rowOf(keyword);
    return row ? NumberedText(row->name) : QString();
}

const ImageCommand *CommandOf(const QString &keyword)
{
    const CommandRow *row = rowOf(keyword);
    for (const ImageCommand &command : imageCommands())
        if (row && command.id == row->id)
            return &command;
    return nullptr;
}

static bool namesAnImage(const ParamSpec &row)
{
    return row.isList &&
           (row.key == u"Image"_s || row.key == u"Red"_s || row.key == u"Green"_s || row.key == u"Blue"_s);
}

ParamSet ForAction(const ImageCommand &command, const ImageContext &context)
{
    ParamSet kept = context.params;
    if (!command.ask)
        return kept;
    for (const ParamSpec &row : command.ask(context, context.params)) {
        if (!row.isList)
            continue;
        // What was proposed will be again, but another image than the one in front is meant by its name.
        const bool another = row.key == u"Image"_s && row.choices.value(row.value.toInt()).in() !=
                                                          context.images().GetImageDocTitle(context.image);
        kept.params.removeIf(
            [&](const Param &param) { return param.name == row.key && param.value == row.value && !another; });
        for (Param &param : kept.params)
            if (param.name == row.key && namesAnImage(row))
                param = {row.key, ParamType::Text, row.choices.value(param.value.toInt()).in()};
    }
    return kept;
}

Result<ParamSet> FromAction(const ImageCommand &command, const ImageContext &context)
{
    ParamSet params = context.params;
    for (Param &param : params.params) {
        if (param.type != ParamType::Text || !command.ask)
            continue;
        for (const ParamSpec &row : command.ask(context, params)) {
            if (row.key != param.name || !namesAnImage(row))
                continue;
            const QString name = param.value.toString();
            const Caption aNewOne = TextTable::shared().caption(117);
            qsizetype place = 0;
            while (place < row.choices.size() && row.choices[place].in().compare(name, Qt::CaseInsensitive) != 0)
                ++place;
            if (place == row.choices.size() && (row.choices.isEmpty() || row.choices.last() != aNewOne))
                return Error(EngineError::NoSuchObject); // it is not open
            param = {row.key, ParamType::Int32, int(std::min(place, row.choices.size() - 1))};
            break;
        }
    }
    return params;
}

} // namespace retouch
