using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;

namespace Corvane.Game.Minigames.Exam;

/// <summary>One question with three answers, as the talk files hold them: "calls exam_IPA".</summary>
/// <param name="Subject">What it is about, or the quest whose own paper it stands on.</param>
/// <param name="Right">The place of the first right answer.</param>
/// <param name="Ink">What stands below afterwards in red ink, whatever was answered.</param>
public sealed record ExamQuestion(string Subject, TalkRow Question, TalkRow[] Answers, int Right, TalkRow? Ink)
{
    private const string Prefix = "exam_", RedInk = "ink";

    /// <summary>By which a saved game remembers it.</summary>
    public string Id => $"{Subject}/{Question.When}";

    /// <summary>Whether it asks what one thinks: every answer is right.</summary>
    public bool IsOpen => Array.TrueForAll(Answers, static answer => answer.IsRight);

    public static IEnumerable<ExamQuestion> ReadAll(Talks talks) => Enum.GetNames<ExamType>().SelectMany(subject => Read(talks, subject));

    public static IEnumerable<ExamQuestion> Read(Talks talks, string subject)
    {
        List<TalkRow> rows = talks.Find(Prefix + subject)?.Rows ?? [];
        for (int i = 0; i < rows.Count; i++)
        {
            TalkRow[] answers = [.. rows.Skip(i + 1).TakeWhile(row => row.Kind == TalkRowKind.Answer)];
            if (rows[i].Kind == TalkRowKind.Say && Array.FindIndex(answers, row => row.IsRight) is >= 0 and var right)
            {
                yield return new ExamQuestion(subject, rows[i], answers, right, rows.ElementAtOrDefault(i + 1 + answers.Length) is { When: RedInk } ink ? ink : null);
            }
        }
    }
}

/// <summary>What is taught at school.</summary>
public enum ExamType
{
    Matematika = 0,
    SeniBudaya = 1,
    BahasaIndonesia = 2,
    BahasaInggris = 3,
    IPA = 4,
    IPS = 5,
    PKN = 6,
    Agama = 7,
    Olahraga = 8,
    TIK = 9,
    Biologi = 10,
    Sejarah = 11,
}
