#pragma once

#include "imaging/engine/State.h"
#include "imaging/engine/Texts.h"

#include <QColor>
#include <QVariantMap>

#include <array>

namespace engine {

struct Engine;

// What the engine can do beyond its own operations: formats, commands, filters and tools. Each is an element of a
// named plug-in, described by data, so that menus, dialogs, recording and batches need to know none of them.

enum class PluginKind : quint8 { Format, Command, Filter, Tool, Gui };

// What a text stands for: itself, the points of a tone curve ("x,y;x,y"), five rows of five numbers, a font or a
// folder.
enum class ParamForm : quint8 { Plain, Curve, Matrix, Font, Folder };

// A parameter with its range, and how a dialog asks for it.
struct ParamSpec
{
    QString key;
    Caption label;
    ParamType type = ParamType::Int32;
    QVariant value = 0; // the default
    double low = 0, high = 0;
    QList<Caption> choices = {}; // a list: the value is a place in it, counted from low
    bool isSwitch = false;       // a check box
    QString unit = {};
    int decimals = 0;
    bool isList = false;   // the choices are what happens to be there, such as pages: a list however few they are
    bool isColor = false;  // the value is 0xRRGGBB
    QColor automatic = {}; // the standard colour, where the value is not it
    ParamForm form = ParamForm::Plain;
    Caption page = {};                // of those behind tabs
    Caption heading = {};             // above this row and those after it
    std::array<Caption, 2> ends = {}; // what a slider's ends mean; steps with such words show no number
    bool fineStart = false;           // half of the slider's way is for the first tenth
    QString needs = {};               // another value; while that is 0, this one counts for nothing
    std::array<QString, 2> ties = {}; // of a switch: while it is on, these two values keep their proportion
};

// The values of an element: what a set says, in their ranges, else the defaults.
class ParamValues
{
public:
    ParamValues(const QList<ParamSpec> &specs, const ParamSet &set = {});
    double number(const QString &key) const { return m_values.value(key).toDouble(); }
    int whole(const QString &key) const { return m_values.value(key).toInt(); }
    bool flag(const QString &key) const { return m_values.value(key).toBool(); }
    QString text(const QString &key) const { return m_values.value(key).toString(); }
    const QVariantMap &all() const { return m_values; }

private:
    QVariantMap m_values;
};
ParamSet defaultsOf(const QList<ParamSpec> &specs);
// Values by name as parameters: a default where there is none. What is no value of its type is left out.
ParamSet paramsFrom(const QList<ParamSpec> &specs, const QVariantMap &values);

enum class BatchMode : quint8 { OnePage, EachPage, AllPages }; // what a command does with marked pages

struct Element
{
    QString plugin;
    int number = 1;     // within the plug-in
    Caption name;       // also the name of its undo step
    QString place = {}; // where it stands in the menus: "Color", "PageRotate"
    QString shortcut = {};
    QList<ParamSpec> params = {};
    BatchMode batch = BatchMode::EachPage;
    bool recordable = true, usable = true;
    bool asks() const { return !params.isEmpty(); }
};

// How a command is meant to run. Dialogs are the application's: it fills the set before.
struct RunContext
{
    Engine &engine;
    ImageId image = ImageId::None;
    PageId page = PageId::None;
    LayerId target = LayerId::None;
    ParamSet params = {};
    int run = 1, runs = 1;
    Progress progress = {};
};

// Whether a command can run now, and whether its menu item carries a mark.
struct CommandState
{
    bool enabled = true, checked = false, radio = false;
};

struct CommandElement : Element
{
    std::function<Result<>(RunContext &)> run;
    std::function<CommandState(const RunContext &)> update = {}; // none: whenever there is a page
    std::function<ParamSet(const RunContext &)> suggest = {};    // values for a dialog; none: the defaults
    bool ownTransaction = false;                                 // makes no undo step, or its own
};

} // namespace engine
