namespace Corvane.ContentBuilder.People;

/// <summary>Cuts all clothes for those who can be played once they have joined the gang.</summary>
internal sealed class LaterClothesBaker : PeopleBaker
{
    public override string Output => "parts";

    public override float Effort => 95f;

    public override float FirstEffort => Effort;

    public override IEnumerable<string> Later(string content) => LaterParts(content).Select(id => FileOf("", id, Part.Head));

    protected override bool IsLater => true;

    protected override string FileOf(string folder, string id, Part? part) => Path.Combine(folder, id + ".person");
}
