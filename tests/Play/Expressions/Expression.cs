/*
 * Evaluates and assigns script expressions against the running game through reflection. Each node
 * asks its child nodes for their values anew on every call, so one tree can be evaluated again
 * while the game changes. A word that finds nothing becomes a Symbol, which Owner may later take
 * as a type name, TryConvert as an enumeration value or a string, and AreEqual as plain text.
 * Member, Index and Call get their target from Owner and fit script values to .NET types through
 * TryConvert. Most failures surface as InvalidOperationException with a text for whoever wrote the
 * script.
 */
using System.Collections;
using System.Globalization;
using System.Reflection;
using Corvane.Engine;

namespace Corvane.Play.Expressions;

/// <summary>A question to the live game, or a place in it that can be changed.</summary>
internal abstract record Expression
{
    /// <summary>
    /// Private members are reachable too, and case is ignored. The lookups add DeclaredOnly and
    /// climb the base types themselves, because reflection doesn't return a base class's private
    /// members when asked through a derived type.
    /// </summary>
    private const BindingFlags Everything = BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Instance | BindingFlags.Static | BindingFlags.IgnoreCase | BindingFlags.FlattenHierarchy;

    public abstract object? Value(LiveGame game);

    public virtual void Set(LiveGame game, object? value) => throw new InvalidOperationException("only a field or property can be set");

    public bool IsTrue(LiveGame game) => Truth(Value(game));

    /// <summary>
    /// Symbol must come before the last case: a word that found nothing counts as false, so a
    /// script can ask whether something is there by its name alone.
    /// </summary>
    public static bool Truth(object? value) => value switch
    {
        null => false,
        bool yes => yes,
        Symbol => false,
        _ => value.IsAlive(),
    };

    /// <summary>
    /// The order matters: a string is also IEnumerable and would otherwise be listed letter by
    /// letter. Lists stop after 50 items, and their items go through this method again.
    /// </summary>
    public static string Text(object? value) => value switch
    {
        null => "nothing",
        string text => text,
        IFormattable number => number.ToString(null, CultureInfo.InvariantCulture),
        IEnumerable list => "[" + string.Join(", ", list.Cast<object?>().Take(50).Select(Text)) + "]",
        _ => value.ToString() ?? "",
    };

    /// <summary>A word that names no living thing; it may still be the name of an enumeration's value.</summary>
    public sealed record Symbol(string Word)
    {
        /// <summary>
        /// TryConvert and AreEqual work with this text, so it has to be the bare word and not the
        /// usual record output.
        /// </summary>
        public override string ToString() => Word;
    }

    internal sealed record Constant(object? Held) : Expression
    {
        public override object? Value(LiveGame game) => Held;
    }

    internal sealed record Name(string Word) : Expression
    {
        /// <summary>
        /// Gives a Symbol instead of null, so that the node above can still try the word as a type
        /// or an enumeration value.
        /// </summary>
        public override object? Value(LiveGame game) => game.Find(Word) ?? new Symbol(Word);
    }

    internal sealed record Member(Expression Of, string Word) : Expression
    {
        public override object? Value(LiveGame game)
        {
            (object? of, Type type) = Owner(game, Of, Word);
            // Starts at the runtime type and goes down to its bases, so a member that hides one of
            // the same name in a base class wins. Within one type a property comes before a field.
            for (Type? at = type; at != null; at = at.BaseType)
            {
                if (at.GetProperty(Word, Everything | BindingFlags.DeclaredOnly) is { } property)
                {
                    return property.GetValue(of);
                }

                if (at.GetField(Word, Everything | BindingFlags.DeclaredOnly) is { } field)
                {
                    return field.GetValue(of);
                }
            }

            return type.IsEnum && Enum.TryParse(type, Word, true, out object? named)
                ? named
                : throw new InvalidOperationException($"{type.Name} has no member '{Word}'");
        }

        public override void Set(LiveGame game, object? value)
        {
            (object? of, Type type) = Owner(game, Of, Word);
            for (Type? at = type; at != null; at = at.BaseType)
            {
                // A property without a setter is passed over, and the search goes on with a field
                // of that name and then with the base types.
                if (at.GetProperty(Word, Everything | BindingFlags.DeclaredOnly) is { CanWrite: true } property)
                {
                    property.SetValue(of, Convert(game.AssetNamed(value, property.PropertyType), property.PropertyType));
                    SetBack(game, of);
                    return;
                }

                if (at.GetField(Word, Everything | BindingFlags.DeclaredOnly) is { } field)
                {
                    field.SetValue(of, Convert(game.AssetNamed(value, field.FieldType), field.FieldType));
                    SetBack(game, of);
                    return;
                }
            }

            throw new InvalidOperationException($"{type.Name} has no member '{Word}' that can be set");
        }

        /// <summary>A changed part of a value, like one coordinate of a place, goes back to where the value came from.</summary>
        private void SetBack(LiveGame game, object? of)
        {
            // Reflection hands out a struct as a boxed copy, so setting X in Door.Position.X
            // changes only the copy. Of, here Door.Position, is then set to that copy. Its own Set
            // calls SetBack in turn, which carries the change up through nested structs until the
            // owner is a reference type.
            if (of is ValueType && Of is Member)
            {
                Of.Set(game, of);
            }
        }
    }

    internal sealed record Index(Expression Of, List<Expression> Arguments) : Expression
    {
        public override object? Value(LiveGame game)
        {
            object? of = Of.Value(game);
            object? key = Arguments.Count == 1 ? Arguments[0].Value(game) : throw new InvalidOperationException("one index is expected");
            // Numbers in scripts are read as double, so a list index arrives as one. The cast cuts
            // off the fraction: 2.7 looks up item 2.
            if (of is IList list && key is double number)
            {
                return list[(int)number];
            }

            (object target, Type type) = Owner(game, Of, "[]") is ({ } found, var kind) ? (found, kind) : throw new InvalidOperationException("there is nothing to look into");
            // Takes the first public indexer with one parameter, as a dictionary has, and converts
            // the key to that parameter's type.
            PropertyInfo indexer = type.GetProperties().FirstOrDefault(p => p.GetIndexParameters().Length == 1)
                ?? throw new InvalidOperationException($"{type.Name} has no indexes");
            return indexer.GetValue(target, [Convert(key, indexer.GetIndexParameters()[0].ParameterType)]);
        }
    }

    internal sealed record Call(Expression Of, string Word, List<Expression> Arguments) : Expression
    {
        public override object? Value(LiveGame game)
        {
            (object? of, Type type) = Owner(game, Of, Word);
            // The arguments are evaluated once, before the overloads are tried, so their side
            // effects don't repeat for each candidate.
            object?[] given = Arguments.Select(argument => argument.Value(game)).ToArray();
            foreach (MethodInfo method in Methods(type).Where(m => string.Equals(m.Name, Word, StringComparison.OrdinalIgnoreCase)))
            {
                ParameterInfo[] parameters = method.GetParameters();
                // Too few arguments are fine if the rest have defaults: one value given to (int,
                // bool = true) fits, and the loop below fills in true. Generic methods are left
                // out, as nothing here would choose their type arguments.
                if (method.IsGenericMethod || parameters.Length < given.Length || parameters.Skip(given.Length).Any(p => !p.HasDefaultValue))
                {
                    continue;
                }

                object?[] arguments = new object?[parameters.Length];
                bool fits = true;
                for (int i = 0; i < parameters.Length && fits; i++)
                {
                    if (i >= given.Length)
                    {
                        arguments[i] = parameters[i].DefaultValue;
                        continue;
                    }

                    fits = TryConvert(given[i], parameters[i].ParameterType, out arguments[i]);
                }

                // The first overload that fits is called, with no ranking of better matches; those
                // of the derived type come before those of its bases.
                if (fits)
                {
                    // DoNotWrapExceptions lets an exception from the called method through as it
                    // is, not inside a TargetInvocationException.
                    return method.Invoke(of, BindingFlags.DoNotWrapExceptions, null, arguments, null);
                }
            }

            throw new InvalidOperationException($"{type.Name} has no operation '{Word}' for these arguments");
        }

        private static IEnumerable<MethodInfo> Methods(Type? type)
        {
            for (; type != null; type = type.BaseType)
            {
                foreach (MethodInfo method in type.GetMethods(Everything | BindingFlags.DeclaredOnly))
                {
                    yield return method;
                }
            }
        }
    }

    internal sealed record Operation(string Sign, Expression Left, Expression? Right) : Expression
    {
        public override object? Value(LiveGame game)
        {
            // These come before both sides are evaluated, so the right side is asked only when it
            // matters. In "Boss and Boss.Health > 0" a missing Boss makes the left side false, and
            // the member is never looked up.
            switch (Sign)
            {
                case "and":
                    return Left.IsTrue(game) && Right!.IsTrue(game);
                case "or":
                    return Left.IsTrue(game) || Right!.IsTrue(game);
                case "not":
                    return !Left.IsTrue(game);
            }

            object? a = Left.Value(game);
            // "not" has already returned above, so an operation without a right side can only be
            // the minus sign.
            if (Right == null)
            {
                return -Number(a);
            }

            object? b = Right.Value(game);
            return Sign switch
            {
                "==" or "=" => AreEqual(a, b),
                "!=" => !AreEqual(a, b),
                "<" => Number(a) < Number(b),
                ">" => Number(a) > Number(b),
                "<=" => Number(a) <= Number(b),
                ">=" => Number(a) >= Number(b),
                "+" when a is string || b is string => Text(a) + Text(b),
                "+" => Number(a) + Number(b),
                "-" => Number(a) - Number(b),
                "*" => Number(a) * Number(b),
                "/" => Number(a) / Number(b),
                _ => Number(a) % Number(b),
            };
        }

        private static bool AreEqual(object? a, object? b)
        {
            // Comparing as text without regard to case lets "State == idle" match an enumeration
            // value Idle, although idle is only a Symbol here.
            if (a is Enum || b is Enum || a is string || b is string || a is Symbol || b is Symbol)
            {
                return string.Equals(a?.ToString(), b?.ToString(), StringComparison.OrdinalIgnoreCase);
            }

            // Numbers are compared as double, so an int 3 equals a script's 3. Bools are kept out,
            // or true would equal 1. Null equals anything that IsAlive denies, not only null.
            return a is IConvertible and not bool && b is IConvertible and not bool ? Number(a) == Number(b)
                : a == null || b == null ? !a.IsAlive() && !b.IsAlive()
                : a.Equals(b);
        }

        private static double Number(object? value) => value is IConvertible and not string
            ? System.Convert.ToDouble(value, CultureInfo.InvariantCulture)
            : throw new InvalidOperationException($"'{Text(value)}' is no number");
    }

    private static (object? Of, Type Type) Owner(LiveGame game, Expression of, string member)
    {
        object? value = of.Value(game);
        // A Symbol is taken as a type name and yields no instance, which leads to static members.
        if (value is Symbol symbol)
        {
            Type type = game.TypeNamed(symbol.Word) ?? throw new InvalidOperationException($"there is no type '{symbol.Word}'");
            return (null, type);
        }

        return value == null
            ? throw new InvalidOperationException($"there is nothing to ask for '{member}'")
            : (value, value.GetType());
    }

    private static object? Convert(object? value, Type type) =>
        TryConvert(value, type, out object? converted) ? converted : throw new InvalidOperationException($"'{Text(value)}' can't become {type.Name}");

    /// <summary>
    /// Tries enumerations first, then a Symbol as string, then values that already have the type,
    /// and last a numeric conversion. Returns false where no rule fits, so that Call can go on to
    /// its next overload.
    /// </summary>
    private static bool TryConvert(object? value, Type type, out object? converted)
    {
        type = Nullable.GetUnderlyingType(type) ?? type;
        converted = value;
        if (value == null)
        {
            return !type.IsValueType;
        }

        if (type.IsEnum)
        {
            // Goes by the text of the value, so a Symbol, a string and a value of the enumeration
            // itself are treated alike.
            return Enum.TryParse(type, value.ToString(), true, out converted);
        }

        if (value is Symbol symbol && type == typeof(string))
        {
            converted = symbol.Word;
            return true;
        }

        if (type.IsInstanceOfType(value))
        {
            return true;
        }

        // Text and numbers don't turn into each other: "5" doesn't fit an int parameter, nor 5 a
        // string one.
        if (value is not IConvertible || !typeof(IConvertible).IsAssignableFrom(type) || value is string != (type == typeof(string)))
        {
            return false;
        }

        // ChangeType rounds to the nearest whole number, with halves going to the even one: 2.7
        // becomes 3 and 2.5 becomes 2 for an int. A number too large for the type throws an
        // OverflowException.
        converted = System.Convert.ChangeType(value, type, CultureInfo.InvariantCulture);
        return true;
    }
}
