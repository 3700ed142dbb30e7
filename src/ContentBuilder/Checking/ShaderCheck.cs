/*
 * Checks each shader by its text alone and returns the mistakes as ContentProblems. Run makes a
 * fresh instance per shader, so names declared in one do not count in another. Within an instance
 * the order is fixed: Read turns the file and its includes into one list of tokens, Declare walks
 * that list to collect struct and declared names, and Look then checks brackets, unknown words and
 * neighbours against them. Names have no scope: one declared anywhere in the shader counts in all
 * of it.
 */
using System.Text.RegularExpressions;
using Corvane.Engine.Content;

namespace Corvane.ContentBuilder.Checking;

/// <summary>
/// Finds typing mistakes in shaders where there is no graphics card to ask: unknown names, brackets without a partner and
/// words with nothing between them.
/// </summary>
internal sealed partial class ShaderCheck
{
    /// <summary>
    /// Declare takes a word directly behind one of these as a declared name, and Look lets it stand
    /// there without an operator. For 'vec5 x;', with x declared nowhere else, both words are
    /// unknown and something is missing between them.
    /// </summary>
    private static readonly HashSet<string> s_types =
    [
        "void", "bool", "int", "uint", "float", "vec2", "vec3", "vec4", "ivec2", "ivec3", "ivec4", "uvec2", "uvec3", "uvec4", "bvec2", "bvec3", "bvec4", "mat2", "mat3", "mat4",
        "sampler2D", "sampler3D", "samplerCube", "sampler2DArray", "sampler2DShadow", "sampler2DArrayShadow", "isampler2D", "usampler2D",
    ];

    /// <summary>After these another word may follow.</summary>
    private static readonly HashSet<string> s_qualifiers =
        ["in", "out", "inout", "uniform", "const", "flat", "smooth", "noperspective", "centroid", "highp", "mediump", "lowp", "return", "else", "struct", "precision", "case", "do"];

    /// <summary>
    /// Words that need no declaration but, unlike types and qualifiers, may not have a word or
    /// number right behind them. A new word belongs in the set whose rule for its follower fits.
    /// </summary>
    private static readonly HashSet<string> s_known =
    [
        "if", "for", "while", "switch", "default", "break", "continue", "discard", "true", "false", "layout", "location", "index",
        "radians", "degrees", "sin", "cos", "tan", "asin", "acos", "atan", "sinh", "cosh", "tanh", "pow", "exp", "log", "exp2", "log2", "sqrt", "inversesqrt", "abs", "sign",
        "floor", "trunc", "round", "ceil", "fract", "mod", "modf", "min", "max", "clamp", "mix", "step", "smoothstep", "isnan", "isinf", "length", "distance", "dot", "cross",
        "normalize", "faceforward", "reflect", "refract", "transpose", "inverse", "determinant", "outerProduct", "lessThan", "lessThanEqual", "greaterThan", "greaterThanEqual",
        "equal", "notEqual", "any", "all", "not", "texture", "textureLod", "textureGrad", "textureOffset", "textureProj", "textureSize", "textureGather", "textureGatherOffset",
        "texelFetch", "texelFetchOffset", "dFdx", "dFdy", "fwidth", "floatBitsToInt", "floatBitsToUint", "intBitsToFloat", "uintBitsToFloat",
        "gl_Position", "gl_FragCoord", "gl_FragDepth", "gl_FrontFacing", "gl_VertexID", "gl_InstanceID", "gl_PointCoord", "gl_PointSize",
    ];

    private readonly List<Token> _tokens = [];
    private readonly HashSet<string> _names = [.. s_known, .. s_types, .. s_qualifiers];
    private readonly HashSet<string> _structs = [];
    private readonly List<ContentProblem> _problems = [];
    private readonly string _content;

    /// <summary>
    /// File and Line are where the text was read, so a mistake in an included file is told there
    /// and not in the shader that includes it.
    /// </summary>
    private readonly record struct Token(string Text, string File, int Line)
    {
        public bool IsWord => char.IsLetter(Text[0]) || Text[0] == '_';

        public bool IsNumber => char.IsDigit(Text[0]) || (Text[0] == '.' && Text.Length > 1);
    }

    private ShaderCheck(string content) => _content = content;

    /// <summary>
    /// Ordinal order keeps the output the same from run to run. A mistake in a file that several
    /// shaders include is found once for each of them, hence Distinct.
    /// </summary>
    public static IEnumerable<ContentProblem> Run(string content) => Directory.EnumerateFiles(Path.Combine(content, "shaders"), "*.?s").Order(StringComparer.Ordinal)
        .SelectMany(file => new ShaderCheck(content).Check("shaders/" + Path.GetFileName(file))).Distinct();

    private List<ContentProblem> Check(string file)
    {
        Read(file);
        Declare();
        Look();
        if (!_tokens.Exists(token => token.Text == "main"))
        {
            _problems.Add(new ContentProblem(file, 1, "there is no 'main'"));
        }

        return _problems;
    }

    private void Read(string file)
    {
        bool isRemark = false;
        int number = 0;
        foreach (string text in File.ReadLines(Path.Combine(_content, file)))
        {
            number++;
            string line = text;
            if (isRemark)
            {
                int end = line.IndexOf("*/", StringComparison.Ordinal);
                (isRemark, line) = end < 0 ? (true, "") : (false, line[(end + 2)..]);
            }

            line = Remark().Replace(line, " ");
            int start = line.IndexOf("/*", StringComparison.Ordinal);
            (isRemark, line) = start < 0 ? (isRemark, line) : (true, line[..start]);
            if (line.StartsWith("#include \"", StringComparison.Ordinal))
            {
                string other = "shaders/" + line.Split('"')[1];
                if (File.Exists(Path.Combine(_content, other)))
                {
                    Read(other);
                }
                else
                {
                    _problems.Add(new ContentProblem(file, number, $"there is no file '{other}'"));
                }
            }
            else if (line.StartsWith('#'))
            {
                // Words of the preprocessor: what they define is known from here on.
                _names.UnionWith(Word().Matches(line).Select(word => word.Value));
            }
            else
            {
                _tokens.AddRange(Piece().Matches(line).Select(piece => new Token(piece.Value, file, number)));
            }
        }
    }

    /// <summary>What stands behind a type is a name, and so is what a comma adds to it.</summary>
    private void Declare()
    {
        bool isDeclaration = false;
        int depth = 0, depthOfIt = 0;
        for (int i = 1; i < _tokens.Count; i++)
        {
            Token before = _tokens[i - 1], token = _tokens[i];
            // Counts the bracket before the token, so depth is the nesting the token itself stands
            // in. In 'float a = f(b, c), d;' c is at depth 1 and is passed over, while d is at
            // depth 0 like a and becomes a name.
            depth += before.Text is "(" or "[" or "{" ? 1 : before.Text is ")" or "]" or "}" ? -1 : 0;
            if (token.IsWord && before.Text == "struct")
            {
                _structs.Add(token.Text);
                _names.Add(token.Text);
            }

            if (token.IsWord && IsType(before.Text))
            {
                _names.Add(token.Text);
                (isDeclaration, depthOfIt) = (true, depth);
            }
            else if (token.IsWord && before.Text == "," && isDeclaration && depth == depthOfIt)
            {
                _names.Add(token.Text);
            }
            else if (token.Text == ";")
            {
                isDeclaration = false;
            }
        }
    }

    private bool IsType(string word) => s_types.Contains(word) || _structs.Contains(word);

    private void Look()
    {
        var open = new Stack<(Token Token, bool IsHead)>();
        for (int i = 0; i < _tokens.Count; i++)
        {
            // For the first token, before is the default, whose Text is null: it may be compared,
            // but IsWord would fail on it.
            Token token = _tokens[i], before = i > 0 ? _tokens[i - 1] : default;
            bool closesHead = false;
            if (token.Text is "(" or "[" or "{")
            {
                // A word may follow the closing bracket of such a head, as in 'if (x) y = 1;', but
                // not that of a call.
                open.Push((token, before.Text is "if" or "for" or "while" or "switch" or "layout"));
            }
            else if (token.Text is ")" or "]" or "}")
            {
                string partner = token.Text switch { ")" => "(", "]" => "[", _ => "{" };
                // For 'f(a]' the innermost open bracket is blamed, at its own line. Checking ends
                // here, since the partners of later brackets could no longer be told.
                if (open.Count == 0 || open.Peek().Token.Text != partner)
                {
                    Tell(open.Count == 0 ? token : open.Peek().Token, open.Count == 0 ? $"'{token.Text}' closes nothing" : $"'{open.Peek().Token.Text}' is not closed");
                    return;
                }

                closesHead = open.Pop().IsHead;
            }

            if (token.IsWord && before.Text != "." && !_names.Contains(token.Text))
            {
                Tell(token, $"there is no '{token.Text}'");
            }

            // Tells where one value ends and the next begins with no operator: '2 x', 'f(a) b' or
            // 'a b'. Types and qualifiers may precede a word, and '}' is not asked about, as a new
            // statement can follow it.
            if (i + 1 < _tokens.Count && (_tokens[i + 1].IsWord || _tokens[i + 1].IsNumber)
                && (token.IsNumber || (token.Text is ")" or "]" && !closesHead) || (token.IsWord && !IsType(token.Text) && !s_qualifiers.Contains(token.Text))))
            {
                Tell(token, $"something is missing between '{token.Text}' and '{_tokens[i + 1].Text}'");
            }
        }

        if (open.TryPop(out (Token Token, bool) left))
        {
            Tell(left.Token, $"'{left.Token.Text}' is not closed");
        }
    }

    private void Tell(Token at, string text) => _problems.Add(new ContentProblem(at.File, at.Line, text));

    [GeneratedRegex(@"/\*.*?\*/|//.*$")]
    private static partial Regex Remark();

    [GeneratedRegex(@"[A-Za-z_]\w*")]
    private static partial Regex Word();

    [GeneratedRegex(@"[A-Za-z_]\w*|(?:\d+\.?\d*|\.\d+)(?:[eE][+-]?\d+)?[fFuU]?|\S")]
    private static partial Regex Piece();
}
