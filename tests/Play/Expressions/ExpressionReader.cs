/*
 * Splits a text into words and builds a tree of Expression nodes from them by recursive descent.
 * Binary goes through the operator levels, Unary takes signs and denials, Start reads one value,
 * and Members hangs members, calls and indexes on it. They share the position _at, which only
 * moves forward, so each must leave it just behind what it has read. Syntax errors end in a
 * FormatException here, while unknown names show only when the tree is evaluated.
 */
using System.Globalization;

namespace Corvane.Play.Expressions;

/// <summary>Reads an expression of a play script into something that can be asked again every frame.</summary>
internal sealed class ExpressionReader
{
    /// <summary>
    /// From the loosest binding to the tightest; the row number is the level in Binary. Unary names
    /// the comparison row by its number 2, so a new row before it has to change that too.
    /// </summary>
    private static readonly string[][] s_operators = [["or"], ["and"], ["==", "!=", "<=", ">=", "<", ">", "="], ["+", "-"], ["*", "/", "%"]];

    private readonly List<string> _words;
    private int _at;

    private ExpressionReader(List<string> words) => _words = words;

    public static Expression Read(string text)
    {
        var reader = new ExpressionReader(Split(text));
        Expression expression = reader.Binary(0);
        // Words left over mean that the text went on after a complete expression, as in "a b".
        return reader._at == reader._words.Count ? expression : throw new FormatException($"'{reader._words[reader._at]}' is not expected here");
    }

    private string? Next => _at < _words.Count ? _words[_at] : null;

    private Expression Binary(int level)
    {
        if (level == s_operators.Length)
        {
            return Unary();
        }

        Expression left = Binary(level + 1);
        while (Next is { } sign && s_operators[level].Contains(sign, StringComparer.OrdinalIgnoreCase))
        {
            _at++;
            // The right side starts one level tighter, which groups equal operators from the left:
            // 10 - 4 - 3 is (10 - 4) - 3, so 3. The sign is lowered because Operation knows only
            // "and" and "or" in small letters.
            left = new Expression.Operation(sign.ToLowerInvariant(), left, Binary(level + 1));
        }

        return left;
    }

    private Expression Unary()
    {
        if (Next is "-" or "!" || string.Equals(Next, "not", StringComparison.OrdinalIgnoreCase))
        {
            // "!" becomes "not" and so also denies a whole comparison, unlike in C#. "not A and B"
            // still denies only A, since level 2 stops before "and".
            string sign = _words[_at++] == "-" ? "-" : "not";

            // "not A == B" denies the comparison, "-a * b" only the number.
            return new Expression.Operation(sign, sign == "-" ? Unary() : Binary(2), null);
        }

        return Members(Start());
    }

    private Expression Start()
    {
        string word = Take();
        if (word == "(")
        {
            Expression inner = Binary(0);
            Expect(")");
            return inner;
        }

        if (word[0] == '"')
        {
            // Split keeps the quotation marks on the word to tell a text from a name; they are cut
            // off here.
            return new Expression.Constant(word[1..^1]);
        }

        if (char.IsDigit(word[0]))
        {
            return new Expression.Constant(double.Parse(word, CultureInfo.InvariantCulture));
        }

        return word.ToLowerInvariant() switch
        {
            "true" => new Expression.Constant(true),
            "false" => new Expression.Constant(false),
            "null" or "nothing" => new Expression.Constant(null),
            _ when char.IsLetter(word[0]) || word[0] == '_' => new Expression.Name(word),
            _ => throw new FormatException($"'{word}' is not expected here"),
        };
    }

    private Expression Members(Expression of)
    {
        while (true)
        {
            switch (Next)
            {
                case ".":
                    _at++;
                    string name = Take();
                    // A call is recognised only after a dot, so a bare "Name(1)" fails in Read at
                    // the bracket.
                    of = Next == "(" ? new Expression.Call(of, name, Arguments("(", ")")) : new Expression.Member(of, name);
                    break;
                case "[":
                    of = new Expression.Index(of, Arguments("[", "]"));
                    break;
                default:
                    return of;
            }
        }
    }

    private List<Expression> Arguments(string open, string close)
    {
        Expect(open);
        var arguments = new List<Expression>();
        // Empty brackets give an empty list. If the closing bracket is missing, the words run out
        // and Take throws, which ends the loop.
        while (Next != close)
        {
            if (arguments.Count > 0)
            {
                Expect(",");
            }

            arguments.Add(Binary(0));
        }

        _at++;
        return arguments;
    }

    private string Take() => _at < _words.Count ? _words[_at++] : throw new FormatException("the expression ends too early");

    private void Expect(string word)
    {
        if (Take() != word)
        {
            // Take has already moved on, so the word that was found instead lies one back.
            throw new FormatException($"'{word}' is missing before '{_words[_at - 1]}'");
        }
    }

    private static List<string> Split(string text)
    {
        var words = new List<string>();
        for (int i = 0; i < text.Length;)
        {
            int start = i;
            char c = text[i];
            if (char.IsWhiteSpace(c))
            {
                i++;
                continue;
            }

            if (c == '"')
            {
                // IndexOf gives -1 when no mark follows, and adding 1 makes that 0, which no
                // closed text can reach.
                i = text.IndexOf('"', i + 1) + 1;
                if (i == 0)
                {
                    throw new FormatException("a text has no closing quotation mark");
                }
            }
            else if (char.IsDigit(c))
            {
                // A point belongs to the number only if a digit follows: "1.5" is one word, "1.X"
                // is three.
                while (i < text.Length && (char.IsDigit(text[i]) || (text[i] == '.' && i + 1 < text.Length && char.IsDigit(text[i + 1]))))
                {
                    i++;
                }
            }
            else if (char.IsLetter(c) || c == '_')
            {
                while (i < text.Length && (char.IsLetterOrDigit(text[i]) || text[i] == '_'))
                {
                    i++;
                }
            }
            else
            {
                // Two characters are taken only for "==", "!=", "<=" and ">="; any other sign
                // stands alone, and the reading methods decide whether it is allowed.
                i += i + 1 < text.Length && text[i + 1] == '=' && "=!<>".Contains(c) ? 2 : 1;
            }

            words.Add(text[start..i]);
        }

        return words;
    }
}
